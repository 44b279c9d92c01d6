import { type HostRequest, wireHostRequests } from "../../../page/actions/host_requests.ts";
import { setLine, setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { formatBytes } from "../../../shared/format_bytes.ts";
import type { UserDataFile, UserDataInfo } from "../shared/saved_data.ts";

const { savedDataSummary, savedDataOutput } = elementGroup({
  savedDataSummary: "p",
  savedDataOutput: "pre",
});

function lineOf(file: UserDataFile): string {
  if ("error" in file) return `${file.label}: could not be read (${file.error})`;
  if (!file.exists) return `${file.label}: not created yet (${file.fileName})`;
  return `${file.label}: ${formatBytes(file.size)} | modified ${new Date(file.modifiedAt).toLocaleString()}`;
}

function renderSavedDataInfo({ path, files, message }: UserDataInfo): void {
  const found = files.filter(({ exists }) => exists).length;
  setLine(savedDataSummary, `${found}/${files.length} saved data file(s) found.`);
  setOutput(savedDataOutput, [message, "", `Folder: ${path}`, "", ...files.map(lineOf)].join("\n"));
}

async function refreshSavedDataInfo(): Promise<void> {
  renderSavedDataInfo(await zorv.getUserDataInfo());
}

const requests: readonly HostRequest[] = [
  {
    button: "#savedDataRefreshBtn",
    begins: "Checking the saved data...",
    ask: () => zorv.getUserDataInfo(),
    done: "Saved data folder checked.",
    take: renderSavedDataInfo,
  },
  {
    button: "#savedDataOpenBtn",
    begins: "Opening saved data folder...",
    ask: () => zorv.openUserDataFolder(),
    done: "Opened saved data folder.",
  },
  {
    button: "#savedDataBackupBtn",
    begins: "Choose where to save the backup...",
    ask: () => zorv.exportUserDataBackup(),
    done: "Saved data backup exported.",
    take: refreshSavedDataInfo,
  },
];

export const savedData = {
  name: "saved data",
  wire: () => wireHostRequests(requests),
  load: refreshSavedDataInfo,
} satisfies PageFeature;
