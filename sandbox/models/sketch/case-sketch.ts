/*
 * Turns the compact notation of a case into the JSON of a diagram. Boxes are computed from grid
 * cells first, as the plan model has to enclose them. Then a node is made for each item and each
 * of its criteria, while the links that criteria ask for are only collected. These become edges
 * once all nodes exist, so a criterion may wait for an item further down. Nodes and edges together
 * go to assembleCase().
 */
import { type Box, centeredAt, type DiagramJson, type Properties } from "#sandbox/models/bpmn";
import { assembleCase, type CaseEdge, type CaseNode, isListener } from "#sandbox/models/cmmn";
import { type Cell, fill } from "./sketch.ts";

/** A compact notation for case models, with the plan items placed on one grid. */
export interface CaseSketch extends Pick<PlanItem, "exit"> {
  key: string;
  name: string;
  /** Further settings of the case, and those of its plan model. */
  properties?: Properties;
  planModel?: Properties;
  /** Each stage before its items. */
  items: PlanItem[];
}

interface PlanItem {
  kind: string;
  id: string;
  name: string;
  properties: Properties;
  at?: Cell;
  /** The stage that holds it. */
  inside?: string;
  /** Columns and rows that a stage takes. */
  size?: Cell;
  entry?: Criterion[];
  exit?: Criterion[];
}

interface Criterion {
  /** Ids of plan items, each with ":<event>" unless that is "complete". */
  on?: string[];
  /** An expression without its braces. */
  when?: string;
  triggermode?: "onEvent";
}

/**
 * The place is spread last and holds the optional parts: cell, stage, size and criteria.
 */
export const planItem = (
  kind: string,
  id: string,
  name = "",
  properties: Properties = {},
  place: Omit<PlanItem, "kind" | "id" | "name" | "properties"> = {},
): PlanItem => ({ kind, id, name, properties, ...place });

const cell = { width: 190, height: 130 };
const origin = { x: 80, y: 100 };

/** Entry criteria sit on the left border and are named "<item>-entry-<n>"; exit criteria sit on the right one. */
export function drawCase({ key, name, properties, planModel, items, exit }: CaseSketch): DiagramJson {
  const boxes = items.map(boxOf);
  // The plan model ends 60 to the right of the widest item and 40 below the lowest. A single task
  // in cell [0, 0] ends at (225, 205), so this box ends at (285, 245).
  const root: CaseNode = {
    id: "casePlanModel",
    kind: "CasePlanModel",
    properties: { name, ...planModel },
    box: {
      x: 40,
      y: 40,
      width: Math.max(0, ...boxes.map(({ x, width }) => x + width)) + 20,
      height: Math.max(0, ...boxes.map(({ y, height }) => y + height)),
    },
  };
  const nodes = new Map([[root.id, root]]);
  const links: { from: string; target: CaseNode }[] = [];
  // Criteria are spread evenly over the height of the host: one sits in the middle, two at a third
  // and two thirds. They share the parent of the host rather than being inside it.
  const attach = (host: CaseNode, side: "entry" | "exit", criteria: Criterion[] = []) => {
    const { x, y, width, height } = host.box;
    for (const [index, { on = [], when, triggermode = "default" }] of criteria.entries()) {
      const at = {
        x: side === "entry" ? x : x + width,
        y: y + (height * (index + 1)) / (criteria.length + 1),
      };
      const target: CaseNode = {
        id: `${host.id}-${side}-${index + 1}`,
        kind: side === "entry" ? "EntryCriterion" : "ExitCriterion",
        properties: { condition: when ? fill(when) : "", triggermode },
        box: centeredAt(at, { width: 16, height: 22 }),
        parent: host.parent,
        host,
      };
      nodes.set(target.id, target);
      links.push(...on.map((from) => ({ from, target })));
    }
  };
  for (const item of items) {
    const { id, kind, inside = root.id } = item;
    // The parent is looked up among the nodes made so far. A stage that came after its items would
    // leave them without one.
    const node = {
      id,
      kind,
      properties: { name: item.name, ...item.properties },
      box: boxOf(item),
      parent: nodes.get(inside),
    };
    nodes.set(id, node);
    attach(node, "entry", item.entry);
    attach(node, "exit", item.exit);
  }
  attach(root, "exit", exit);
  const edges = links.map(({ from, target }): CaseEdge => {
    // "review:exit" waits for the event "exit" of "review", and plain "review" for "complete".
    const [sourceId = "", standardevent = "complete"] = from.split(":");
    const source = nodes.get(sourceId);
    // A mistyped id fails here instead of leaving an edge without a source.
    if (!source) throw new Error(`The sketch has no plan item ${sourceId}`);
    return { id: `${sourceId}-to-${target.id}`, properties: { standardevent }, source, target };
  });
  return assembleCase({ properties: { case_id: key, name, ...properties } }, [...nodes.values(), ...edges]);
}

/**
 * Without a cell an item lies at [0, 0], and without a size it takes one cell. A stage of [2, 1]
 * is 2 * 190 - 30 = 350 wide and 130 + 20 = 150 high; other kinds have fixed sizes and are
 * centered in their cells.
 */
function boxOf({ kind, at: [column, row] = [0, 0], size: [columns, rows] = [1, 1] }: PlanItem): Box {
  const middle = {
    x: origin.x + (column + columns / 2) * cell.width,
    y: origin.y + (row + rows / 2) * cell.height,
  };
  if (kind === "Stage")
    return centeredAt(middle, { width: columns * cell.width - 30, height: rows * cell.height + 20 });
  if (isListener(kind)) return centeredAt(middle, { width: 36, height: 36 });
  return centeredAt(middle, kind === "Milestone" ? { width: 140, height: 50 } : { width: 100, height: 80 });
}
