/** How a dialog slides in from one side of the window, and out again. */
import { readRecord } from "#base/json";

const offScreen = {
  right: "translateX(110%)",
  left: "translateX(-110%)",
  top: "translateY(-110%)",
  bottom: "translateY(110%)",
};

export interface SlideOption {
  from: keyof typeof offScreen;
  /** In milliseconds. */
  duration: number;
  /** A CSS timing function. */
  timing: string;
}

/** Takes a side, or a record with a side in `from`. Anything else means no sliding. */
export function readSlideOption(option: unknown): SlideOption | undefined {
  const { from, duration, timing } =
    typeof option === "string" ? readRecord({ from: option }) : readRecord(option);
  if (typeof from !== "string" || !Object.hasOwn(offScreen, from)) return undefined;
  return {
    from: from as SlideOption["from"],
    duration: typeof duration === "number" && duration >= 0 ? duration : 300,
    timing:
      typeof timing === "string" && CSS.supports("transition-timing-function", timing) ? timing : "ease-out",
  };
}

/** The offset is a share of the box's size, so the box may grow while it moves. */
export async function slide(
  box: HTMLElement,
  { from, duration, timing }: SlideOption,
  direction: "in" | "out",
): Promise<void> {
  const frames = direction === "in" ? [offScreen[from], "none"] : ["none", offScreen[from]];
  const animation = box.animate(
    { transform: frames },
    { duration, easing: timing, fill: direction === "out" ? "forwards" : "none" },
  );
  // Animations stand still in a hidden page.
  await new Promise((resolve) => {
    animation.onfinish = resolve;
    setTimeout(resolve, duration + 50);
  });
}
