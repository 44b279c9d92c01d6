import { notification, type PageSubscriptions } from "../../../shared/page_api.ts";

type UpdateStatus =
  "idle" | "checking" | "available" | "none" | "progress" | "downloaded" | "error" | "unavailable";

/** How far the application's own update is; the host keeps the one record and sends it whole. */
export interface UpdateState {
  status: UpdateStatus;
  message: string;
  updateInfo: Record<string, unknown> | null;
  progress: Record<string, unknown> | null;
  error: string;
}

export const updateNotifications = { onUpdateState: notification<UpdateState>() };

declare global {
  interface ZorvApi extends PageSubscriptions<typeof updateNotifications> {}
}
