/*
 * Converts between a modeler's JSON and the two kinds of model, and orders and places the
 * decisions of a diagram. On reading, the three section nodes of a drawing shrink to its bounds
 * and divider, and its edges to the `requires` lists of the remaining nodes. Writing goes the
 * other way and builds sections and edges anew from those values, so both directions rely on the
 * same section ids. The levels give an order in which every decision comes after those that it
 * needs; the layout uses them in reverse.
 */
import { type Fields, isFields } from "#sandbox/kernel";
import { type Box, bottom } from "#sandbox/models/bpmn";
import { Problem } from "#sandbox/models/expressions";
import { type Header, readHeader, readTable, recordsOf, type Table, tableJson, textOf } from "./table.ts";

export interface Decision {
  id: string;
  name: string;
  /** The key of the table that implements it. */
  tableKey: string;
  /** Its results are the diagram's. */
  isOutput: boolean;
  /** The ids of the decisions whose results it needs. */
  requires: string[];
  bounds: Box;
}

/** A decision service. */
export interface Diagram extends Header {
  decisions: Decision[];
  bounds: Box;
  /** The y of the line between the output decisions and the encapsulated ones. */
  divider: number;
  /** Tables that came in the same file. They are deployed with the diagram, as models of their own. */
  tables: Table[];
}

export type DecisionModel = Table | Diagram;

/** The latest deployed version of a table. */
export type FindTable = (key: string) => Table | undefined;

/**
 * The member's presence decides, so a diagram without any decisions is still a diagram.
 */
export const isDiagram = (model: DecisionModel): model is Diagram => "decisions" in model;

/** Reads a DrdJson or a DecisionTableJson. */
export const readModel = (json: Fields): DecisionModel =>
  "drd" in json ? readDiagram(json) : readTable(json);

export const modelJson = (model: DecisionModel): Fields =>
  isDiagram(model) ? diagramJson(model) : tableJson(model);

/**
 * A table that came with the diagram wins over a deployed one of the same key. Neither may exist,
 * so callers must handle undefined.
 */
export const tableOf = ({ tables }: Diagram, { tableKey }: Decision, find: FindTable): Table | undefined =>
  tables.find(({ key }) => key === tableKey) ?? find(tableKey);

/** The decisions in levels: each needs only those of earlier levels. */
export function levelsOf<Node extends Pick<Decision, "id" | "name" | "requires">>(
  decisions: Node[],
): Node[][] {
  const levels: Node[][] = [];
  // If c requires a and b, the first round waits for all three and yields [a, b], the second
  // yields [c]. An id that belongs to none of the decisions is never waited for and holds nothing
  // up.
  for (let open = decisions; open.length > 0; ) {
    const waiting = new Set(open.map(({ id }) => id));
    const isReady = ({ requires }: Node) => !requires.some((id) => waiting.has(id));
    const level = open.filter(isReady);
    // Without this check, a circle would leave `open` unchanged and the loop would never end. The
    // names include decisions that merely depend on the circle.
    if (level.length === 0) {
      const names = open.map(({ name, id }) => name || id).join(", ");
      throw new Problem(`The requirements of these decisions lead into a circle: ${names}`);
    }
    levels.push(level);
    // `isReady` must still see the ids of the whole round here, so `waiting` is rebuilt only in
    // the next one.
    open = open.filter((decision) => !isReady(decision));
  }
  return levels;
}

export type Layout = Pick<Diagram, "decisions" | "bounds" | "divider">;

/** The size at which the modeler creates a decision. */
export const decisionSize = { width: 60, height: 45 };

/** Places the decisions in rows: the outputs on top, and each other one below those that need it. */
export function inRows(decisions: Omit<Decision, "bounds">[]): Layout {
  const cell = { width: 90, height: 75 };
  // Levels start with the decisions that need nothing. Reversed, those that need others come first
  // and land higher up.
  const levels = levelsOf(decisions).reverse();
  const rowsOf = (isOutput: boolean) =>
    levels.map((level) => level.filter((each) => each.isOutput === isOutput)).filter((row) => row.length > 0);
  const [upper, lower] = [rowsOf(true), rowsOf(false)];
  // An empty section still gets the height of one row. One row of outputs puts the divider at 75 +
  // 20 = 95.
  const divider = Math.max(1, upper.length) * cell.height + 20;
  // Up to four decisions fit into the least width of 360; a row of five widens the whole drawing
  // to 450.
  const width = Math.max(360, ...[...upper, ...lower].map((row) => row.length * cell.width));
  const place = (top: number) => (row: typeof decisions, level: number) =>
    row.map((decision, index) => {
      // Each decision is centred in an equal share of the width. At a width of 360, a single one
      // starts at 180 - 30 = 150, and two start at 60 and 240.
      const x = Math.round((width * (index + 0.5)) / row.length - decisionSize.width / 2);
      // With the divider at 95, the first row below it has its top at 95 + 25 = 120.
      return { ...decision, bounds: { x, y: top + level * cell.height + 25, ...decisionSize } };
    });
  return {
    decisions: [...upper.flatMap(place(0)), ...lower.flatMap(place(divider))],
    bounds: { x: 0, y: 0, width, height: divider + Math.max(1, lower.length) * cell.height + 20 },
    divider,
  };
}

/**
 * Reading recognizes sections by these ids, and an output decision by its parent's id. A changed
 * id would turn the sections of saved drawings into decisions.
 */
const sections = {
  service: {
    id: "ExpandedDecisionServiceSection",
    stencil: "ExpandedDecisionService",
    className: "expandedDecisionsSection",
  },
  output: {
    id: "OutputDecisionsSection",
    stencil: "OutputDecisionsDecisionServiceSection",
    className: "outputDecisionsSection",
  },
  encapsulated: {
    id: "EncapsulatedDecisionsSection",
    stencil: "EncapsulatedDecisionsDecisionServiceSection",
    className: "encapsulatedDecisionsSection",
  },
};

/**
 * Lets nested members be looked up without checks: whatever isn't an object counts as one without
 * members.
 */
const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {});

function readDiagram(json: Fields): Diagram {
  const drd = fieldsOf(json.drd);
  const [nodes, edges] = [recordsOf(drd, "nodes"), recordsOf(drd, "edges")];
  // Otherwise such a node would end up at 0, 0 without notice. Sections are checked as well.
  const unplaced = nodes.find(({ position }) => !isFields(position));
  if (unplaced) throw new Problem(`The node ${textOf(unplaced.id)} has no position`);
  const sectionIds = Object.values(sections).map(({ id }) => id);
  // The default covers a section that the drawing lacks: its box is all zeros.
  const boundsOf = ({ position, width, height }: Fields = {}): Box => {
    const { x, y } = fieldsOf(position);
    return { x: Number(x) || 0, y: Number(y) || 0, width: Number(width) || 0, height: Number(height) || 0 };
  };
  // An edge leads from the required decision to the one that needs it, so a decision's
  // requirements are the sources of the edges that end at it.
  return {
    ...readHeader(json),
    decisions: nodes
      .filter(({ id }) => !sectionIds.includes(textOf(id)))
      .map((node) => ({
        id: textOf(node.id),
        name: textOf(node.displayName) || textOf(fieldsOf(node.data).label),
        tableKey: textOf(node.resourceId),
        isOutput: node.parent === sections.output.id,
        requires: edges.filter(({ target }) => target === node.id).map(({ source }) => textOf(source)),
        bounds: boundsOf(node),
      })),
    bounds: boundsOf(nodes.find(({ id }) => id === sections.service.id)),
    divider: boundsOf(nodes.find(({ id }) => id === sections.encapsulated.id)).y,
    tables: "decisionTables" in json ? recordsOf(json, "decisionTables").map(readTable) : [],
  };
}

function diagramJson({ decisions, bounds, divider, tables, ...header }: Diagram): Fields {
  // The point is relative to the decision's own corner: 30, 22.5 for one of the usual size.
  const middle = ({ bounds: { width, height } }: Decision) => ({ x: width / 2, y: height / 2 });
  // Edges arise only between decisions of this diagram; a required id without a decision gives
  // none.
  const edges = decisions.flatMap((target) =>
    decisions
      .filter(({ id }) => target.requires.includes(id))
      .map((source) => ({
        stencil: { id: "InformationRequirement" },
        id: `drdflow__edge-${source.id}-${target.id}`,
        source: source.id,
        target: target.id,
        type: "floating",
        markerEnd: { type: "arrowclosed", color: "black" },
        dockers: [middle(source), middle(target)],
      })),
  );
  const nodes = [
    sectionJson(sections.service, bounds),
    sectionJson(sections.output, { ...bounds, height: divider - bounds.y }),
    sectionJson(sections.encapsulated, { ...bounds, y: divider, height: bottom(bounds) - divider }),
    ...decisions.map((decision) => {
      const outgoing = edges.filter(({ source }) => source === decision.id).map(({ id }) => ({ id }));
      return { ...decisionJson(decision), ...(outgoing.length > 0 && { outgoing }) };
    }),
  ];
  // The header is spread after the fixed values, so its own fields win, and `category` comes after
  // it so that an empty one is written as null.
  return {
    id: "",
    version: 1,
    width: 957,
    height: 698,
    position: { x: 0, y: 0 },
    drd: { nodes, edges },
    ...header,
    category: header.category || null,
    ...(tables.length > 0 && { decisionTables: tables.map(tableJson) }),
  };
}

const boxJson = ({ x, y, width, height }: Box) => ({
  position: { x, y },
  width,
  height,
  style: { width, height },
});

/**
 * The comparison is by identity, so pass an entry of `sections` itself, not a copy, or the service
 * can't be dragged.
 */
const sectionJson = (section: typeof sections.service, box: Box) => ({
  id: section.id,
  type: "parent",
  data: { label: "", id: section.id, selected: false, width: box.width, height: box.height },
  className: `parent ${section.className}`,
  stencil: { id: section.stencil },
  draggable: section === sections.service,
  selectable: true,
  ...boxJson(box),
});

/**
 * `parent` is the only trace of `isOutput` in the JSON, and `resourceId` that of the table's key,
 * which is left out if empty.
 */
const decisionJson = ({ id, name, tableKey, isOutput, bounds }: Decision) => ({
  id,
  type: "custom",
  data: { label: name, id },
  className: "decisionElement",
  stencil: { id: "Decision" },
  parent: (isOutput ? sections.output : sections.encapsulated).id,
  sourcePosition: isOutput ? "" : "top",
  targetPosition: isOutput ? "bottom" : "",
  displayName: name,
  properties: { name },
  isNewNode: false,
  ...boxJson(bounds),
  originalPosition: { x: bounds.x, y: bounds.y },
  ...(tableKey && { resourceId: tableKey }),
});
