/*
 * Builds a DMN document as a tree of moddle elements and serializes it in one go at the end. A
 * single table becomes one decision, while a diagram becomes a decision for each of its decisions,
 * a decision service around them and the shapes and edges of the drawing. Both ways meet in
 * `logicOf` and `tableElement`, which turn columns and rules into clauses and entries. The factory
 * made in `toXml` is passed down through the helpers. A model that can't be written ends in a
 * thrown Problem.
 */
import type { DmnModdle, Element } from "dmn-moddle";
import { type Box, bottom, center, type Point, right, withoutInvalidCharacters } from "#sandbox/models/bpmn";
import { Problem } from "#sandbox/models/expressions";
import { entriesText, hasTimeOfDay } from "./cells.ts";
import {
  type Decision,
  type DecisionModel,
  type Diagram,
  type FindTable,
  isDiagram,
  tableOf,
} from "./diagram.ts";
import { type ColumnKind, cellEntry, columnAttribute } from "./exact-values.ts";
import { type Cell, type Column, cellsOf, type Header, isDefaultRule, type Table, within } from "./table.ts";
import { isKey } from "./validate.ts";

/** Writes DMN 1.3. A diagram takes along the tables that `find` knows, so that the file runs elsewhere. */
export async function toXml(model: DecisionModel, find: FindTable): Promise<string> {
  // The key is used as an id without any prefix, on the decision or the decision service, so a bad
  // one is refused before anything is built.
  if (!isKey(model.key)) throw new Problem(`The key "${model.key}" can't be the id of an XML element`);
  const { DmnModdle } = await import("dmn-moddle");
  const moddle = new DmnModdle();
  // Names without a prefix belong to DMN itself: "Decision" becomes "dmn:Decision", while
  // "dc:Bounds" stays as it is.
  const create: Create = (type, properties) =>
    moddle.create(type.includes(":") ? type : `dmn:${type}`, properties);
  // Declares the prefix of the "lumetry:" attributes that are set further down. The key stands in
  // for a missing name and completes a missing namespace.
  const definitions = create("Definitions", {
    "xmlns:lumetry": "http://lumetry/dmn",
    id: `definition_${model.key}`,
    name: model.name || model.key,
    namespace: model.namespace || `http://lumetry/dmn/${model.key}`,
    ...(isDiagram(model)
      ? diagramContent(model, find, create)
      : {
          drgElement: [create("Decision", { ...headerOf(model), ...logicOf(model, create) })],
        }),
  });
  // Runs over the finished text, so that names, descriptions and cells are all covered by one
  // call.
  return withoutInvalidCharacters((await moddle.toXML(definitions, { format: true })).xml);
}

type Create = DmnModdle["create"];

/**
 * An empty description or category is left out. Callers that spread this can replace the id and
 * the name by setting their own after it, as the decisions of a diagram do.
 */
const headerOf = ({ key, name, description, category, namespace }: Header) => ({
  id: key,
  name: name || key,
  ...(description && { description }),
  ...(category && { "lumetry:category": category }),
  "lumetry:namespace": namespace,
});

/**
 * Types that aren't listed keep their name: "json" becomes "context", but "number" stays "number".
 * Durations are told apart in `typeRef`.
 */
const typeRefs: Record<string, string> = { dateTime: "date and time", json: "context", collection: "list" };

/** The table, and the variable by which other programs pass its result on. */
const logicOf = (table: Table, create: Create) => ({
  variable: create("InformationItem", {
    name: table.outputs.length === 1 ? table.outputs[0]?.variable : table.name || table.key,
  }),
  decisionLogic: tableElement(table, create),
});

/**
 * Columns and cells belong together by position. The default rule isn't written as a rule: its
 * outputs become the default entries of the output clauses.
 */
function tableElement({ hitPolicy, aggregation, inputs, outputs, rules }: Table, create: Create): Element {
  const entry = (type: string, kind: ColumnKind, [column, cell]: [Column, Cell]) =>
    create(type, {
      ...cellEntry(kind, column, cell),
      ...(cell.language === "JUEL" && { expressionLanguage: "juel" }),
    });
  // Without allowed values the element is left out, since an empty list means that all values are
  // allowed.
  const allowed = (column: Column) =>
    column.entries.length > 0 ? create("UnaryTests", { text: entriesText(column) }) : undefined;
  // The type depends on the column's cells too, so one cell with a time of day makes a string
  // column a "time". A cell is undefined where a rule is shorter than the list of columns.
  const typeRef = ({ type }: Column, cells: (Cell | undefined)[]) => {
    if (type === "string" && cells.some((cell) => cell && hasTimeOfDay(cell))) return "time";
    if (type !== "duration") return typeRefs[type] ?? type;
    // Looks for years or months directly after the "P". "P1Y6M" and "P2M" match, but "PT5M"
    // doesn't, because its "T" marks the 5 as minutes. One match decides for the whole column, and
    // a column without any counts as days and time.
    const hasMonths = cells.some((cell) => /P(\d+Y|\d+M)/.test(cell?.text ?? ""));
    return hasMonths ? "years and months duration" : "days and time duration";
  };
  // Undefined without a default rule, and then the output clauses get no default entry.
  const defaults = rules.find(isDefaultRule)?.outputs;
  // Rules are numbered before the default rule is dropped, so a problem names the same number as
  // in the table: if rule 2 is the default, the next one is still "Rule 3".
  return create("DecisionTable", {
    hitPolicy,
    aggregation: aggregation || undefined,
    input: inputs.map((column, index) =>
      create("InputClause", {
        ...columnAttribute(column),
        label: column.label,
        inputExpression: create("LiteralExpression", {
          typeRef: typeRef(
            column,
            rules.map((rule) => rule.inputs[index]),
          ),
          text: column.variable,
        }),
        inputValues: allowed(column),
      }),
    ),
    output: outputs.map((column, index) =>
      create("OutputClause", {
        ...columnAttribute(column),
        label: column.label,
        name: column.variable,
        typeRef: typeRef(
          column,
          rules.map((rule) => rule.outputs[index]),
        ),
        outputValues: allowed(column),
        defaultOutputEntry:
          defaults?.[index] && entry("LiteralExpression", "output", [column, defaults[index]]),
      }),
    ),
    rule: rules.flatMap((rule, index) =>
      isDefaultRule(rule)
        ? []
        : within(`Rule ${index + 1}`, () =>
            create("DecisionRule", {
              inputEntry: cellsOf(inputs, rule.inputs).map((pair) => entry("UnaryTests", "input", pair)),
              outputEntry: cellsOf(outputs, rule.outputs).map((pair) =>
                entry("LiteralExpression", "output", pair),
              ),
            }),
          ),
    ),
  });
}

/** The key of the decision's table, by which processes call it elsewhere, unless something else has it too. */
function elementId({ key, decisions }: Diagram, { id, tableKey }: Decision): string {
  // The service already has the diagram's key as its id, and decisions that share a table can't
  // share an id. The filter also finds the decision itself, hence more than 1.
  const isTaken = tableKey === key || decisions.filter((each) => each.tableKey === tableKey).length > 1;
  return isKey(tableKey) && !isTaken ? tableKey : id;
}

/**
 * The drawing is collected on the side while the decisions are created: `requirement` adds an edge
 * and the loop over the decisions adds a shape. So `dmnDI` has to be created after them.
 */
function diagramContent(diagram: Diagram, find: FindTable, create: Create) {
  const { decisions, bounds, divider } = diagram;
  // Worked out for all decisions beforehand, because a requirement can refer to a decision that
  // comes later in the list.
  const ids = new Map(decisions.map((decision) => [decision, elementId(diagram, decision)]));
  const reference = (decision: Decision) => create("DMNElementReference", { href: `#${ids.get(decision)}` });
  const waypoints = (...points: Point[]) => points.map((point) => create("dc:Point", point));
  const shape = (dmnElementRef: Element, box: Box, more = {}) =>
    create("dmndi:DMNShape", { dmnElementRef, bounds: create("dc:Bounds", box), ...more });
  const service = create("DecisionService", {
    ...headerOf(diagram),
    outputDecision: decisions.filter(({ isOutput }) => isOutput).map(reference),
    encapsulatedDecision: decisions.filter(({ isOutput }) => !isOutput).map(reference),
  });
  const dividerLine = create("dmndi:DMNDecisionServiceDividerLine", {
    waypoint: waypoints({ x: bounds.x, y: divider }, { x: right(bounds), y: divider }),
  });
  const diagramElements = [shape(service, bounds, { decisionServiceDividerLine: dividerLine })];

  // Returns the element for the target decision and also draws its edge, from the middle of the
  // source's upper side to the middle of the target's lower side. The id is made of the decisions'
  // own ids, which stay distinct even where two decisions share a table.
  const requirement = (source: Decision, target: Decision) => {
    const element = create("InformationRequirement", {
      id: `requirement_${source.id}_${target.id}`,
      requiredDecision: reference(source),
    });
    const [from, to] = [source.bounds, target.bounds];
    const waypoint = waypoints({ x: center(from).x, y: from.y }, { x: center(to).x, y: bottom(to) });
    diagramElements.push(create("dmndi:DMNEdge", { dmnElementRef: element, waypoint }));
    return element;
  };
  // The order of the properties matters: the id and name of the decision replace those from the
  // table's header, and the table's name is kept in "lumetry:name". If the table isn't found, the
  // decision is written without logic instead of failing.
  const elements = decisions.map((decision) => {
    const table = tableOf(diagram, decision, find);
    const element = create("Decision", {
      ...(table && {
        ...headerOf(table),
        "lumetry:name": table.name,
        ...logicOf(table, create),
      }),
      id: ids.get(decision),
      name: decision.name || decision.tableKey,
      "lumetry:table": decision.tableKey,
      informationRequirement: decisions
        .filter(({ id }) => decision.requires.includes(id))
        .map((source) => requirement(source, decision)),
    });
    diagramElements.push(shape(element, decision.bounds));
    return element;
  });
  const dmnDI = create("dmndi:DMNDI", { diagrams: [create("dmndi:DMNDiagram", { diagramElements })] });
  return { drgElement: [...elements, service], dmnDI };
}
