/** What this process has worked for it, in milliseconds; however busy others keep the machine. */
export async function cpuTime(run: () => unknown): Promise<number> {
  const from = process.cpuUsage();
  await run();
  const { user, system } = process.cpuUsage(from);
  return (user + system) / 1000;
}
