/** Drags a control over a canvas of 200 for `drag.bench.mjs`. */
import "../define.ts";
import { timeFrame } from "#base/frames";
import type { ResponsiveGrid } from "../controls/index.ts";
import { buildForm, type ControlSpec } from "../sample/build-form.ts";

const types = ["text-box", "select-box", "datetime", "check-box", "button"];
/**
 * Four controls to a row make 50 full rows. Index 5, for example, is a text box in row 2, column
 * 2.
 */
const controls = Array.from(
  { length: 200 },
  (_, index): ControlSpec => ({
    id: `c${index}`,
    type: types[index % types.length],
    cell: [1 + Math.floor(index / 4), 1 + (index % 4)],
    runtime: { propertyPath: `p${index}` },
  }),
);

const designer = document.createElement("kzrd-designer");
designer.style.cssText = "position: fixed; inset: 0";
// Added before the element is connected, so that a request for the configuration made while
// connecting is answered too.
designer.addEventListener("kzrd-set-configuration", () => designer.setConfiguration());
document.body.append(designer);
const { componentRegister: register, itemManagerHelper: helper } = designer.context;

/** The times of the frames of one drag, in which the pointer moves by `pixels` a frame and rests now and then. */
async function drag(pixels: number) {
  await designer.loadExistingForm(buildForm(controls));
  const grid = register.getComponentModelById("grid") as ResponsiveGrid;
  const dragged = register.getComponentModelById("c0") as HTMLElement;
  dragged.click();
  const { x, y, width } = grid.getBoundingClientRect();
  // The pointer runs to the right and slowly down, and both ways wrap around. At 15 pixels a
  // frame, frame 120 has a distance of 1800, so y is 600 % 500 = 100 below its start.
  const send = (type: string, distance: number) => {
    const point = { clientX: x + 30 + (distance % (width - 60)), clientY: y + 40 + ((distance / 3) % 500) };
    dragged.dispatchEvent(new PointerEvent(type, { ...point, buttons: 1, bubbles: true, composed: true }));
  };
  const moving: number[] = [];
  const makingRoom: number[] = [];
  const frames = 120;
  send("pointerdown", 0);
  for (let frame = 1; frame <= frames; frame++) {
    moving.push(await timeFrame(() => send("pointermove", frame * pixels)));
    // Twelve rests of 20 frames each interrupt the drag. Their frames stay out of `moving`, and
    // count as `makingRoom` only while an animation runs in the grid.
    if (frame % 10 !== 0) continue;
    // Long enough for the other controls to start gliding aside.
    for (let rest = 0; rest < 20; rest++) {
      const time = await timeFrame(() => {});
      if (grid.shadowRoot.getAnimations().length > 0) makingRoom.push(time);
    }
  }
  const drop = await timeFrame(() => send("pointerup", frames * pixels));
  // A drag without effect would give very good times, so it must fail instead of being reported.
  if (!helper.canUndo || makingRoom.length === 0) throw new Error("The drag has moved nothing.");
  return { moving, makingRoom, drop };
}

Object.assign(window, { drag });
