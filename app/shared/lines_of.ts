/** Those that say anything, without the blanks around them: players paste lists as they find them. */
export const linesOf = (text: string): string[] => text.split("\n").flatMap((line) => line.trim() || []);
