/** The gameplay toggles, in the order in which they stand. */

export interface GameplayToggle {
  /** What the game calls it. */
  feature: string;
  label: string;
  hint?: string;
  /** What players call it. */
  searchWords?: readonly string[];
  /** It is on or off for the whole lobby, never for one player. */
  isGlobal?: true;
}

/** By the element that holds their rows. */
export const toggleTable: Readonly<Record<string, readonly GameplayToggle[]>> = {
  farmingLabWeaponsControls: [
    {
      feature: "infinite_ammo",
      label: "Infinite Reserve Ammo",
      hint: "Preserves reserve ammo; the magazine can still empty.",
      searchWords: ["infinite ammo", "inf ammo", "unlimited ammo"],
    },
    {
      feature: "no_reload",
      label: "No Reload",
      hint: "Keeps the magazine from emptying. Turn off to test reloads.",
      searchWords: ["infinite clip", "unlimited magazine"],
    },
    {
      feature: "instant_reload",
      label: "Fast Reload",
      hint: "Sets supported equipped-weapon reload times to 0.05 seconds.",
      searchWords: ["instant reload"],
    },
    { feature: "no_recoil", label: "No Recoil / Sway" },
    { feature: "super_accuracy", label: "Super Accuracy", searchWords: ["no spread"] },
    { feature: "rapid_fire", label: "Rapid Fire", searchWords: ["fire rate"] },
    { feature: "critical_hits", label: "Critical Hit Boost", searchWords: ["crit boost"] },
  ],
  farmingLabPlayerControls: [
    {
      feature: "god_mode",
      label: "God Mode",
      hint: "Blocks normal damage using the character's damage flag.",
      // "god" alone would lead to the page of that name.
      searchWords: ["godmode", "god", "invincible", "invulnerability", "immortal", "infinite health"],
    },
    {
      feature: "skill_cooldown",
      label: "Instant Action Skill Cooldown",
      hint: "Refills action-skill cooldown and supported charge pools.",
      searchWords: [
        "instant skill cooldown",
        "action skill cooldown",
        "long press skill",
        "skill cool down",
        "no cooldown",
      ],
    },
    {
      feature: "skill_duration",
      label: "Unlimited Action Skill Duration",
      hint: "Refills an active action skill's remaining duration.",
      searchWords: ["unlimited skill duration", "action skill duration"],
    },
    {
      feature: "grenade_cooldown",
      label: "Fast Grenade Cooldown",
      hint: "Sets supported grenade cooldown to 0.1 seconds.",
      searchWords: ["instant grenade cooldown", "grenade cool down", "infinite grenades"],
    },
  ],
  farmingLabMovementControls: [
    {
      feature: "glide_duration",
      label: "Unlimited Glide Duration",
      searchWords: ["glide power", "infinite glide"],
    },
  ],
  farmingLabVendorControls: [
    {
      feature: "vendor_refresh",
      label: "Vendor Refresh On Close",
      searchWords: ["shop refresh", "vendor restock"],
      isGlobal: true,
    },
  ],
  farmingLabControls: [
    {
      feature: "legendary_roll",
      label: "Weighted Loot High Roll",
      searchWords: ["loot roll", "legendary roll", "perfect rolls"],
      isGlobal: true,
    },
  ],
};

const toggles = Object.values(toggleTable).flat();

export const toggleOf = (feature: string): GameplayToggle | undefined =>
  toggles.find((toggle) => toggle.feature === feature);
