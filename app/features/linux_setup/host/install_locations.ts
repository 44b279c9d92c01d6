import { isAbsolute, join } from "node:path";

/** Where the application lies in the home of a user who has installed it. */
export interface InstallLocations {
  /** Holds all but what the desktop looks for elsewhere. */
  root: string;
  image: string;
  icon: string;
  receipt: string;
  backups: string;
  launcher: string;
  desktop: string;
  setupDesktop: string;
}

export function locations(home: string): InstallLocations {
  if (!isAbsolute(home) || /[\r\n\0]/.test(home)) throw new Error("The user home directory is invalid.");
  const root = join(home, ".local/share/zorv");
  const applications = join(home, ".local/share/applications");
  return {
    root,
    image: join(root, "ZORV.AppImage"),
    icon: join(root, "zorv.png"),
    receipt: join(root, "install.json"),
    backups: join(root, "backups"),
    launcher: join(home, ".local/bin/zorv"),
    desktop: join(applications, "zorv.desktop"),
    setupDesktop: join(applications, "zorv-setup.desktop"),
  };
}
