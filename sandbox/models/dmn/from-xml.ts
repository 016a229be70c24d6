/*
 * Turns the bytes of a DMN document into one table, or into a diagram that carries its tables.
 * Content that can't be imported is refused first, then each decision with logic becomes a table,
 * and the requirements between decisions become a graph. One set of notes passes through these
 * steps and gathers what gets lost. A diagram keeps the file's drawing if that fits the service's
 * sections, and is laid out in rows otherwise.
 */
import type { Definitions, DrgElement, Reference } from "dmn-moddle";
import { type Box, bottom } from "#sandbox/models/bpmn";
import { Problem } from "#sandbox/models/expressions";
import { type DecisionModel, decisionSize, inRows, type Layout } from "./diagram.ts";
import { asciiId, readDocument } from "./document.ts";
import { headerOf, importTable, keyOf } from "./import-table.ts";
import { within } from "./table.ts";

export interface Import {
  model: DecisionModel;
  /** What the model doesn't keep, or keeps in another form. */
  notes: string[];
}

/** Reads DMN 1.1 or later. One decision becomes a table; several, or a decision service, a diagram with its tables. */
export async function fromXml(bytes: Uint8Array): Promise<Import> {
  // A set, because several rules or tables can add the same note, which should appear once.
  const notes = new Set<string>();
  const { definitions, skipped } = await readDocument(bytes);
  const elements = definitions.drgElement ?? [];
  const ofType = (type: string) => elements.filter(({ $type }) => $type === `dmn:${type}`);
  const [decisions, services] = [ofType("Decision"), ofType("DecisionService")];
  for (const { tag, reason } of skipped) {
    if (essential.test(tag)) throw new Problem(`The element <${tag}> can't be read: ${reason}`);
    notes.add(`The element <${tag}> is left out.`);
  }
  // A business knowledge model never passes this check, as its own type is compared. A decision
  // without logic passes only beside a service, so the tables below may be fewer than the
  // decisions.
  for (const element of [...ofType("BusinessKnowledgeModel"), ...decisions]) {
    refuseOtherLogic(element, services.length > 0);
  }
  noteLost(elements, notes);
  const tables = decisions
    .filter(({ decisionLogic }) => decisionLogic)
    .map((decision) => within(nameOf(decision), () => importTable(decision, definitions, notes)));
  const [table] = tables;
  if (services.length === 0 && !table) throw new Problem("The file holds no decision table");
  // Runs before the single table is returned, so a requirement that leads nowhere is refused for
  // that table, too.
  const graph = readGraph(decisions, services);
  if (services.length === 0 && table && tables.length === 1) return { model: table, notes: [...notes] };

  // Decisions may name the same table. For the keys a, b, a the map keeps the order a, b, with the
  // third table under a.
  const unique = [...new Map(tables.map((each) => [each.key, each])).values()];
  if (unique.length > 0) {
    notes.add(`These tables are deployed with the diagram: ${unique.map(({ name }) => name).join(", ")}.`);
  }
  const [service] = services;
  // Without a service the header comes from the definitions, and headerOf throws if they have no
  // id. So this must come before that call.
  definitions.id ||= asciiId(definitions.name ?? "");
  const layout = (service && drawnLayout(definitions, service, decisions, graph)) ?? inRows(graph);
  return {
    model: { ...headerOf(service ?? definitions, definitions), ...layout, tables: unique },
    notes: [...notes],
  };
}

/** Names what says nothing about the decisions' results, but would be missed in an export. */
function noteLost(elements: readonly DrgElement[], notes: Set<string>): void {
  const lost = elements.filter(({ $type }) => /:(InputData|KnowledgeSource)$/.test($type)).map(nameOf);
  if (lost.length > 0) notes.add(`These parts of the file's diagram are left out: ${lost.join(", ")}.`);
  // Only the elements' own attributes and extensions count, not those inside their tables. The
  // word boundary keeps a longer prefix such as "lumetryx:" in the note.
  const extensions = elements
    .flatMap(({ $attrs, extensionElements }) => [
      ...Object.keys($attrs),
      ...(extensionElements?.values ?? []).map(({ $type }) => $type),
    ])
    .filter((name) => !/^(xmlns|xsi|lumetry)\b/.test(name));
  if (extensions.length > 0)
    notes.add(`Extensions of other tools are left out: ${[...new Set(extensions)].join(", ")}.`);
}

const nameOf = ({ name, id }: DrgElement): string => name || id || "";

/** Elements without which a model would decide differently. */
const essential =
  /(^|:)(decision\w*|businessKnowledgeModel|(default)?(in|out)put(?!Data)\w*|rule|text|informationRequirement|requiredDecision)$/i;

/** @param mayBeEmpty a decision of a service can get its table later */
function refuseOtherLogic(element: DrgElement, mayBeEmpty: boolean): void {
  const type = element.$type === "dmn:Decision" ? element.decisionLogic?.$type : element.$type;
  if (type === "dmn:DecisionTable" || (!type && mayBeEmpty)) return;
  // "dmn:LiteralExpression" becomes "Literal Expression", then "literal expression" in the
  // message. The first capital follows no letter, so it gets no space.
  const kind = type?.replace("dmn:", "").replace(/\B[A-Z]/g, " $&");
  const fact = kind ? `is of the kind "${kind.toLowerCase()}"` : "has no decision table";
  throw new Problem(`"${nameOf(element)}" ${fact}. Only decision tables can be imported.`);
}

/** The decisions with their requirements. Without a service, those that no other needs are the outputs. */
function readGraph(decisions: DrgElement[], [service, ...more]: DrgElement[]) {
  if (service && (more.length > 0 || service.inputDecision?.length)) {
    const fact = more.length > 0 ? "is one of several in the file" : "has input decisions";
    throw new Problem(`The decision service "${nameOf(service)}" ${fact}, which a diagram can't show`);
  }
  // Edge ids are split at their hyphens, so a node's id can't be the file's.
  const nodeId = (index: number) => `drdnode_${(index + 1) * 100}`;
  const follow = ({ href }: Reference): string => {
    // For "#d2" the id is d2. If that is the second decision, its index is 1 and the node
    // drdnode_200.
    const index = decisions.findIndex(({ id }) => id === href.split("#").at(-1));
    if (index < 0) throw new Problem(`The required decision ${href} isn't in the file`);
    return nodeId(index);
  };
  // Nodes keep the order of the decisions, and drawnLayout pairs the two by index. Sorting or
  // filtering here would give decisions the bounds of others.
  const nodes = decisions.map((decision, index) => ({
    id: nodeId(index),
    name: decision.name ?? "",
    tableKey: decision.decisionLogic ? keyOf(decision) : (decision.$attrs["lumetry:table"] ?? ""),
    requires: (decision.informationRequirement ?? []).flatMap(({ requiredDecision }) =>
      requiredDecision ? [follow(requiredDecision)] : [],
    ),
  }));
  const outputs = service && (service.outputDecision ?? []).map(follow);
  // Without a service, outputs is undefined and the graph decides: if A requires B, only A is an
  // output. With a service its list is final, since false doesn't trigger the fallback, and an
  // empty list leaves no outputs.
  return nodes.map((node) => ({
    ...node,
    isOutput: outputs?.includes(node.id) ?? !nodes.some(({ requires }) => requires.includes(node.id)),
  }));
}

/** The file's own drawing at the modeler's scale, if it shows each decision in its section of the service. */
function drawnLayout(
  { dmnDI }: Definitions,
  service: DrgElement,
  decisions: DrgElement[],
  graph: ReturnType<typeof readGraph>,
): Layout | undefined {
  const shapes = dmnDI?.diagrams?.[0]?.diagramElements ?? [];
  const shapeOf = (element?: DrgElement) => shapes.find(({ dmnElementRef }) => dmnElementRef === element);
  const boundsOf = (element?: DrgElement) => {
    // An element without a shape gets zero width, which isInSection refuses. One undrawn decision
    // thus discards the whole drawing.
    const { x = 0, y = 0, width = 0, height = 0 } = shapeOf(element)?.bounds ?? {};
    return { x, y, width, height };
  };
  const bounds = boundsOf(service);
  const divider = shapeOf(service)?.decisionServiceDividerLine?.waypoint?.[0]?.y;
  if (divider === undefined) return undefined;
  const placed = graph.map((node, index) => ({ ...node, bounds: boundsOf(decisions[index]) }));
  // Outputs belong above the divider, the others below it. Only the top edge is tested: with the
  // divider at 200, a decision at 199 lies above and one at 200 below.
  const isInSection = ({ isOutput, bounds: { y, width } }: (typeof placed)[number]) =>
    width > 0 && (isOutput ? y >= bounds.y && y < divider : y >= divider && y < bottom(bounds));
  if (!placed.every(isInSection)) return undefined;
  // The smallest decision sets the scale: if it is half as wide as decisionSize, everything is
  // stretched by 2. A smallest side of zero counts as decisionSize, which gives 1 and avoids a
  // division by zero.
  const scale = (side: "width" | "height") =>
    decisionSize[side] / (Math.min(...placed.map((decision) => decision.bounds[side])) || decisionSize[side]);
  const [across, down] = [scale("width"), scale("height")];
  // Without decisions the minimum is Infinity and both scales are 0, which would collapse the
  // service to nothing. A drawing already at scale keeps its own coordinates, not moved to the
  // origin.
  if (placed.length === 0 || (across === 1 && down === 1)) return { decisions: placed, bounds, divider };
  // The service's corner becomes the origin. A decision 50 to the right of it lands at x 100 if
  // across is 2.
  const scaled = ({ x, y, width, height }: Box): Box => ({
    x: Math.round((x - bounds.x) * across),
    y: Math.round((y - bounds.y) * down),
    width: Math.round(width * across),
    height: Math.round(height * down),
  });
  // Decisions all get the standard size, whatever their drawn one. As the smallest was scaled to
  // it, larger ones shrink from their top left corner instead of growing into their neighbours.
  return {
    decisions: placed.map((each) => ({ ...each, bounds: { ...scaled(each.bounds), ...decisionSize } })),
    bounds: scaled(bounds),
    divider: scaled({ ...bounds, y: divider }).y,
  };
}
