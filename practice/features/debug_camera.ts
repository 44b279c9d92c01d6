import type { Action, Feature } from "../feature.ts";

const start = () => ({
  debug_cam: { active: false, speed: 1, distance: 0 },
});

type State = ReturnType<typeof start>;

const switchTo =
  (next: (before: boolean) => boolean): Action<State> =>
  ({ debug_cam }) => {
    debug_cam.active = next(debug_cam.active);
    return { message: `The debug camera is ${debug_cam.active ? "on" : "off"}.`, debug_cam };
  };

const whileActive =
  (message: string): Action<State> =>
  ({ debug_cam }) => {
    if (!debug_cam.active) throw new Error("The debug camera is off.");
    return { message, debug_cam };
  };

function set({ debug_cam }: State, part: "speed" | "distance", value: unknown) {
  const number = Number(value ?? Number.NaN);
  if (!(number >= 0)) throw new Error(`The debug camera needs a number as its ${part}.`);
  // A game may keep fewer digits: 0.3 comes back as 0.30000001192092896.
  debug_cam[part] = Math.fround(number);
  return { message: `The debug camera's ${part} is ${number}.`, debug_cam };
}

export const debugCamera = {
  start,

  status: ({ debug_cam }) => ({ debug_cam }),

  actions: {
    toggle_debug_cam: switchTo((before) => !before),
    disable_debug_cam: switchTo(() => false),
    teleport_debug_cam: whileActive("You stand where the camera was."),
    debug_cam_to_target: whileActive("The camera is at its target."),
    debug_cam_set_speed: (state, { debug_cam_speed }) => set(state, "speed", debug_cam_speed),
    debug_cam_set_distance: (state, { debug_cam_distance }) => set(state, "distance", debug_cam_distance),
    debug_cam_copy_location: ({ debug_cam }) => ({
      message: "This is where the camera is.",
      text: `X=1200.5 Y=-340 Z=${debug_cam.distance}`,
      debug_cam,
    }),
  },
} satisfies Feature<State>;
