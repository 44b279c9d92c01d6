import { choosePath } from "../../../desktop/system/file_dialogs.ts";
import { writeChosenFile } from "../../../host/files/write_chosen_file.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { reportOperations } from "../shared/report.ts";

const MAX_LENGTH = 64_000;

export const reportHandlers = (choose = choosePath) =>
  handlersOf(reportOperations, {
    async saveReportFile(_context, report) {
      const text = String(report ?? "")
        .slice(0, MAX_LENGTH)
        // The cut may have gone through a character that takes two units.
        .replace(/[\uD800-\uDBFF]$/, "");
      if (!text.trim()) return { ok: false, message: "Report is empty." };
      const path = await choose({
        ask: "save",
        title: "Save Brassfern report",
        name: `ZORV_Report_${new Date().toISOString().slice(0, 10)}.md`,
        types: [
          { name: "Markdown", extensions: ["md"] },
          { name: "Text", extensions: ["txt"] },
        ],
      });
      if (!path) return { ok: false, canceled: true, message: "Save cancelled." };
      await writeChosenFile(path, () => ({ contents: text }));
      return { ok: true, path, message: "Report saved." };
    },
  });
