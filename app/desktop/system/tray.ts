export interface TrayIcon {
  title: string;
  /** The path of a PNG. */
  picture: string;
  /** The first one also runs when the icon itself is clicked. */
  menu: { label: string; run(): void }[];
}
