/*
 * Drives a mounted canvas with 300 pseudo-random gestures and checks the design after each one.
 * Every gesture is aimed at a visible control that stands on a grid. Ids that vanish must have
 * been noted as deleted beforehand, and the areas within each grid must be inside it and apart. At
 * the end, undoing everything must give back the copy of the design taken at the start.
 */
import { expect, test } from "vitest";
import { deepCopy } from "#forms/definition";
import { isInsideGrid, overlaps } from "../layout/index.ts";
import { buildForm } from "../testing/forms.ts";
import { mountCanvas } from "../testing/mount-canvas.ts";
import { findAllDeep } from "../testing/mount-designer.ts";
import { centerOf } from "../testing/mouse.ts";
import { boundControl, storedForm } from "../testing/properties.ts";
import { click, drag, pressKey } from "../testing/simulated-input.ts";

test("300 random gestures leave no overlap and lose no control, and undo returns to the first design", async () => {
  const { designer, context, helper, entries, element, selectedIds } = await mountCanvas(
    buildForm([
      boundControl("a"),
      { ...boundControl("b"), cell: [1, 2, 2] },
      { id: "s", type: "section", cell: [2, 1, 4] },
    ]),
  );
  // Building a pane for each selection would take a third of the time.
  designer.propertiesWindow?.remove();
  let state = Number(import.meta.env.SEED);
  const random = (limit: number) => {
    // A seed fixes the whole sequence: 1 gives 48272, so `random(5)` is then 2. The product stays
    // below 2^53 and is therefore exact.
    state = (state * 48271 + 1) % 2147483647;
    return state % limit;
  };
  // An empty list gives undefined, since the remainder by 0 is NaN, so callers must allow for that
  // despite the cast.
  const pick = <T>(list: T[]) => list[random(list.length)] as T;
  const reveal = (target: Element) => {
    target.scrollIntoView({ block: "center" });
    const { x, y } = target.getBoundingClientRect();
    // Near the corner, because the middle of a container may be covered by a child.
    return { x: x + 12, y: y + 8 };
  };
  const anywhere = () => ({ x: 300 + random(580), y: 100 + random(540) });
  const design = () => new Map(helper.getCanvasModels().map(({ id, data }) => [id, data]));
  const first = deepCopy(storedForm(context).content.design);

  const deleted = new Set<string>();
  const gestures: Record<string, (target: HTMLElement) => Promise<void>> = {
    drop: () => drag(reveal(pick(entries("components"))), anywhere()),
    move: (target) => drag(reveal(target), anywhere(), { ctrlKey: random(5) === 0 }),
    async resize(target) {
      await click(reveal(target));
      // The click comes first, since the handles exist only for a selected control on a grid.
      const handle = pick(findAllDeep(designer, ".kzrd-element-resizer-handle"));
      if (handle) await drag(centerOf(handle), anywhere());
    },
    async keys(target) {
      await click(reveal(target));
      await pressKey(`Arrow${pick(["Up", "Down", "Left", "Right"])}`, { shiftKey: random(2) === 0 });
    },
    async paste(target) {
      await click(reveal(target), { shiftKey: random(2) === 0 });
      for (const key of "cv") await pressKey(key, { ctrlKey: true });
    },
    async delete(target) {
      await click(reveal(target));
      // Noted before the key press, while the models can still be found. Contents of a deleted
      // container count as deleted too, but the canvas itself must survive.
      for (const id of selectedIds())
        for (const model of helper.getAllModelsThatBelongToContainer(id))
          if (id !== "canvas") deleted.add(model.id);
      await pressKey("Delete");
    },
  };
  const effective = new Set<string>();
  for (let step = 0; step < 300; step++) {
    const before = design();
    const historyLength = helper.itemManager.undoCache.length;
    const placed = [...before.values()].filter(
      ({ id, runtime }) => runtime.gridChild && element(id)?.checkVisibility(),
    );
    // Keeps the design between too empty and too crowded: 2 placed controls force a drop, 21 a
    // delete.
    const name = placed.length < 3 ? "drop" : placed.length > 20 ? "delete" : pick(Object.keys(gestures));
    await gestures[name]?.(element(pick(placed)?.id ?? "grid"));
    // Only a longer undo history proves that the gesture changed something; the check after the
    // loop needs this once for each kind.
    if (helper.itemManager.undoCache.length > historyLength) effective.add(name);

    const after = design();
    const lost = [...before.keys()].filter((id) => !after.has(id) && !deleted.has(id));
    expect(lost, `${name} ${step}`).toEqual([]);
    for (const { id, runtime } of after.values()) {
      if (runtime.type !== "responsive-form-grid") continue;
      const areas = helper.getConfigsByParentId(id).flatMap((child) => child.runtime.gridChild ?? []);
      const misplaced = areas.filter(
        (area) =>
          !isInsideGrid(area, runtime.grid?.numberOfColumns ?? 0) ||
          areas.some((other) => other !== area && overlaps(area, other)),
      );
      expect(misplaced, `${name} ${step}`).toEqual([]);
    }
  }
  expect(effective).toEqual(new Set(Object.keys(gestures)));
  while (helper.canUndo) await helper.undo();
  expect(storedForm(context).content.design).toEqual(first);
}, 240_000);
