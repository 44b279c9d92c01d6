/** Nobody outside this computer hears what is sent there. */
export const isOnThisComputer = ({ hostname }: URL): boolean => ["127.0.0.1", "localhost"].includes(hostname);
