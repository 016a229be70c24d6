/*
 * Lays out the figures of the BPMN stencil set in rows and opens them as one model in an editor.
 * `place` appends a shape at the shared cursor `x`, `y` and moves it on, while `startRow` returns
 * it to the left by the height of the tallest shape so far. Each group gets a pass with default
 * values and one with changed values, and the editor is created last.
 */
import "@fontsource/ibm-plex-sans/400.css";
import { readStencilSet, type Stencil } from "#diagram/core";
import { Editor } from "#diagram/editor";
import type { ShapeJson } from "#diagram/shapes";
import { bpmnStencilSet, textOf } from "#diagram/stencilsets";

/** Shows every stencil as it is dropped, and again with all its marks, in another size where it can be. */
const stencilSet = readStencilSet(bpmnStencilSet);

const width = 1400;
const gap = 24;
/** Room for names below and above small figures. */
const nameRoom = { width: 92, height: 34 };

/** Values that show what a new shape hides, and hide what it shows. */
const otherValues = {
  multiinstance_type: "Parallel",
  isforcompensation: true,
  cancelactivity: "false",
  isinterrupting: "false",
  category: "file",
  showdiamondmarker: true,
  associationdirection: "Both",
};

const shapes: ShapeJson[] = [];
let [x, y, rowHeight] = [gap, gap, 0];

/**
 * A figure narrower than 60 is centered in a wider cell. At the start of the first row, a 30 by 30
 * figure gets 92 by 98, so its left is 24 + 31 = 55 and its top 24 + 34 = 58.
 */
function place(
  stencil: Stencil,
  size: { width: number; height: number },
  properties: Record<string, unknown>,
) {
  const isSmall = size.width < 60;
  const room = isSmall ? { width: nameRoom.width, height: size.height + 2 * nameRoom.height } : size;
  if (x + room.width > width) startRow();
  const left = x + (room.width - size.width) / 2;
  const top = y + (isSmall ? nameRoom.height : 0);
  const name = textOf(stencil.title);
  // The running number keeps ids distinct, as one stencil is placed several times.
  const common = {
    resourceId: `${stencil.idWithoutNs}-${shapes.length}`,
    stencil: { id: stencil.idWithoutNs },
    properties: { name, text: name, ...properties },
  };
  const upperLeft = { x: left, y: top };
  const lowerRight = { x: left + size.width, y: top + size.height };
  shapes.push(
    stencil.type === "node"
      ? { ...common, bounds: { upperLeft, lowerRight } }
      : {
          ...common,
          dockers: [
            { x: left, y: top + 20 },
            { x: lowerRight.x, y: top + 20 },
          ],
        },
  );
  x += room.width + gap;
  rowHeight = Math.max(rowHeight, room.height);
}

function startRow() {
  x = gap;
  y += rowHeight + gap;
  rowHeight = 0;
}

// A stencil that belongs to several groups is shown in each of them.
for (const group of new Set(stencilSet.stencils.flatMap(({ groups }) => groups))) {
  const members = stencilSet.stencils.filter(({ groups }) => groups.includes(group));
  for (const stencil of members) {
    place(stencil, stencil.figure.kind === "node" ? stencil.figure.size : { width: 160, height: 40 }, {});
  }
  startRow();
  for (const stencil of members) {
    const { figure } = stencil;
    const changes = Array.from(stencil.properties.values()).some(({ id }) => id in otherValues);
    if (figure.kind === "edge") place(stencil, { width: 160, height: 40 }, otherValues);
    else if (figure.resizableX) {
      // A figure 100 wide is shown 140 wide, while one wider than 300 shrinks to 60 percent.
      const scale = figure.size.width > 300 ? 0.6 : 1.4;
      place(stencil, { width: figure.size.width * scale, height: figure.size.height * scale }, otherValues);
    } else if (changes) place(stencil, figure.size, otherValues);
  }
  // When the second pass placed nothing, the cursor is still at the left and another row would
  // only add a gap.
  if (x > gap) startRow();
}

const host = document.getElementById("canvasSection") ?? document.body;
/**
 * This has to follow the loops, because `y` is then the bottom of the last row plus a gap and
 * serves as the canvas height.
 */
const editor = new Editor({
  host,
  stencilSet,
  variant: { canvasSize: { width, height: y }, keepsStructure: true, plugins: [], navigateToProcess() {} },
  model: { childShapes: shapes },
  showProblem: (text) => {
    host.textContent = text;
  },
});

document.getElementById("zoom")?.addEventListener("click", () => {
  editor.view.zoom = editor.view.zoom === 1 ? 2 : 1;
});
document.getElementById("dark")?.addEventListener("click", () => document.body.classList.toggle("dark"));
