/*
 * Fires 2000 pseudo-random changes at the edges and shapes of a small model, then checks what is
 * left. The steps share one generator, so a seed fixes the whole sequence and a failure can be
 * repeated from the seed in its message. The end state is written out, read back and compared, and
 * then undone down to the first state.
 */
import { expect, test } from "vitest";
import { type Edge, type Edit, Node } from "#diagram/shapes";
import { diagramOf, end, flow, model, node, start, task } from "#diagram/testing";
import { lineOf } from "../routes/edge-line.ts";
import { route } from "../routes/route-edge.ts";
import { moveShapes } from "../shapes/move-shapes.ts";
import { addDocker, findBend, moveBend, moveSegment, removeDocker } from "./reshape-edge.ts";

test("whatever is done to edges gives a model of numbers, which opens as it was", () => {
  // SEED has to hold a number: NaN would spread through the state into each index and place.
  const seed = Number(import.meta.env.SEED);
  let state = seed;
  const random = (below: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
  const diagram = diagramOf(
    model(
      start("s", 20, 20),
      task("a", 100, 0),
      task("b", 300, 20),
      end("e", 500, 200),
      node("SubProcess", "sub", [200, 200, 300, 200], { childShapes: [task("in", 40, 60)] }),
      flow("s", "a"),
      flow("a", "b"),
      flow("b", "a"),
      flow("a", "a"),
      flow("b", "sub"),
      flow("sub", "e"),
    ),
  );
  const first = diagram.toJson();
  const shapes = () => diagram.canvas.getChildShapes(true);
  const pick = <Item>(items: readonly Item[]) => items[random(items.length)] as Item;
  // Looked up anew for each step; no step removes edges, so there is one to pick.
  const edge = () => pick(shapes().filter((shape): shape is Edge => !(shape instanceof Node)));
  // Few places, so that points fall on each other.
  const place = () => ({ x: random(12) * 50, y: random(9) * 50 });
  // Docker 1 is a bend only if the edge has more than two points, hence the guards. Segments count
  // from 1 to length - 1.
  const steps: ((edit: Edit, edge: Edge) => void)[] = [
    (edit, edge) => {
      // An existing point lies on the line, so the new docker doubles it and leaves a segment of
      // length zero.
      const at = pick(edge.points);
      const index = findBend(edge, at);
      if (index) addDocker(edit, edge, index, at);
    },
    (edit, edge) => edge.points.length > 2 && moveBend(edit, edge, 1, pick([place(), ...lineOf(edge)])),
    (edit, edge) => edge.points.length > 2 && removeDocker(edit, edge, 1),
    (edit, edge) => moveSegment(edit, edge, 1 + random(edge.points.length - 1), place(), random(2) === 0),
    (edit, edge) =>
      edit.dock(edge, "target", pick([undefined, ...shapes().filter((shape) => shape !== edge)]), place()),
    (edit) => moveShapes(edit, [pick(shapes())], { x: random(7) * 50 - 150, y: random(7) * 50 - 150 }),
    route,
  ];
  for (let step = 0; step < 2000; step++) diagram.apply("Step", (edit) => pick(steps)(edit, edge()));
  // Opening a model makes room around it, too.
  diagram.apply("Make room", (edit) => edit.updateSize());
  const last = diagram.toJson();
  const text = JSON.stringify(last);
  // JSON has no NaN or Infinity and writes them as null, so this finds broken coordinates.
  expect(text, `seed ${seed}`).not.toContain("null");
  expect(diagramOf(JSON.parse(text)).toJson(), `seed ${seed}`).toEqual(last);
  while (diagram.undoLabel) diagram.undo();
  expect(diagram.toJson(), `seed ${seed}`).toEqual(first);
});
