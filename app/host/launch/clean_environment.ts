/** What was set for this copy of the application alone. */
const OURS = ["APPIMAGE", "APPDIR", "ZORV_PYTHON"];

/** For another copy that is started from here, which is to find everything by itself. */
export const cleanEnvironment = (env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv =>
  Object.fromEntries(Object.entries(env).filter(([name]) => !OURS.includes(name)));
