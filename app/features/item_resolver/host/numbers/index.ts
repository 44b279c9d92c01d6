export { attachStatsToCard } from "./attach_stats.ts";
export { loadStatData } from "./stat_data.ts";
