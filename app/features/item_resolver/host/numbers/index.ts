export { attachStatsToCard } from "./attach_stats.ts";
export { loadStatData, type StatData } from "./stat_data.ts";
