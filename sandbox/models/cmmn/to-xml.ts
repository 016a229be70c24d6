/*
 * Turns the modeler's JSON of a case into CMMN XML by building a tree of metamodel elements and
 * serialising it. A walk down from the plan model creates stages, plan items, definitions and
 * criteria, and records the element of each shape. Timers and associations are then linked through
 * that record, and the diagram is built last, when every shape must have its element. Properties
 * that CMMN doesn't hold travel as JSON in an extension element. All ids come from one pool, so
 * they stay unique across the document.
 */
import {
  call,
  isRecord,
  lineOf,
  type Model,
  ModelProblem,
  type Properties,
  readModel,
  type Shape,
  textOf,
  withoutInvalidCharacters,
} from "#sandbox/models/bpmn";
import { type Element, extensionType, loadMetamodel, type Metamodel } from "./metamodel.ts";
import { criteriaOn, sourceItemOf, standardEventOf, startTriggerOf } from "./sentries.ts";
import {
  onlySet,
  rawText,
  readControl,
  readDefinition,
  readDescription,
  writeControl,
  writeDefinition,
  writeDescription,
  writeExpression,
} from "./standard-properties.ts";
import { isPlanItem, planItemTypes } from "./stencils.ts";

/** Writes a case as CMMN 1.1. A `ModelProblem` names a shape for which CMMN has no place. */
export async function caseToXml(json: unknown): Promise<string> {
  const metamodel = await loadMetamodel();
  const definitions = new CaseWriter(metamodel.create, readModel(json)).definitions();
  return withoutInvalidCharacters(metamodel.write(definitions));
}

/** The modeler holds the whole record of a namespace while it is open. */
function namespaceOf(properties: Properties): string {
  // A record is asked for its id, and anything else is read as plain text. If that yields nothing,
  // `othernamespace` decides, and only then the default.
  const { case_namespace: own } = properties;
  const id = isRecord(own) ? textOf(own, "id") : textOf(properties, "case_namespace");
  return id || textOf(properties, "othernamespace") || "http://lumetry/cases";
}

class CaseWriter {
  readonly #create: Metamodel["create"];
  readonly #model: Model;
  /** The element that each shape depicts. */
  readonly #elements = new Map<Shape, Element>();
  /**
   * Shared by cases, items, definitions, sentries and diagram parts, because an XML id must be
   * unique in the whole document.
   */
  readonly #ids = new Set<string>();

  constructor(create: Metamodel["create"], model: Model) {
    this.#create = create;
    this.#model = model;
  }

  /**
   * The order of steps matters: #elementOf throws for a shape without an element, so the tree
   * under the plan model comes first, then the links, then the depictions.
   */
  definitions(): Element {
    const { shapes, properties } = this.#model;
    const ofKind = (kind: string) => shapes.filter((shape) => shape.kind === kind);
    const theCase = this.#case(ofKind("CasePlanModel")[0]);
    // These refer to other shapes, which have their elements by now.
    for (const timer of ofKind("TimerEventListener")) this.#addStartTrigger(timer);
    // An association with a source item becomes an on part of a sentry. The others become
    // artifacts below, so each association is registered just once.
    for (const onPart of ofKind("Association").filter(sourceItemOf)) this.#addOnPart(onPart);
    const artifacts = [
      ...ofKind("TextAnnotation").map((shape) => this.#annotation(shape)),
      ...ofKind("Association").flatMap((shape) => (sourceItemOf(shape) ? [] : this.#association(shape))),
    ];
    const diagram = this.#create("cmmndi:CMMNDiagram", {
      id: this.#newId("diagram"),
      cmmnElementRef: theCase,
      diagramElements: shapes.map((shape) => this.#depiction(shape)),
    });
    return this.#create("cmmn:Definitions", {
      targetNamespace: namespaceOf(properties),
      cases: [theCase],
      artifacts,
      CMMNDI: this.#create("cmmndi:CMMNDI", { diagrams: [diagram] }),
    });
  }

  #case(planModel: Shape | undefined): Element {
    if (!planModel) throw new ModelProblem("The case has no plan model");
    // The child shapes are left out because each of them keeps its own record in its own
    // extension.
    const { childShapes: _, ...canvas } = this.#model.record;
    const { properties } = this.#model;
    const theCase = this.#create("cmmn:Case", {
      id: this.#newId(textOf(properties, "case_id")),
      ...writeDescription(this.#create, properties),
    });
    const stage = writeDefinition(this.#create, "cmmn:Stage", planModel.properties);
    theCase.casePlanModel = this.#register(planModel, stage, readDefinition(stage));
    theCase.extensionElements = this.#extension(canvas, properties, readDescription(theCase));
    this.#fillStage(stage, planModel);
    // This must follow #fillStage, which resets the list of sentries. Here the plan model's stage
    // is both the owner of the criteria and the holder of their sentries.
    this.#addCriteria(stage, planModel, stage);
    return theCase;
  }

  #fillStage(stage: Element, { children }: Shape): void {
    // The list must exist before the items are made, since #addCriteria pushes the sentries of
    // their criteria into it.
    stage.sentries = [];
    stage.planItems = children
      .filter(({ kind }) => isPlanItem(kind))
      .map((item) => this.#planItem(item, stage));
    stage.planItemDefinitions = stage.planItems.flatMap(({ definitionRef }) => definitionRef ?? []);
  }

  #planItem(shape: Shape, stage: Element): Element {
    const { kind, properties } = shape;
    const definitionRef = writeDefinition(this.#create, planItemTypes.get(kind) ?? "", properties);
    const itemControl = writeControl(this.#create, properties);
    const item = this.#create("cmmn:PlanItem", { definitionRef, itemControl });
    // The standard properties are read back from what was written, not from the shape. A value
    // that found no place in CMMN is therefore missing here and stays in the extension.
    this.#register(shape, item, { ...readDefinition(definitionRef), ...readControl(itemControl) });
    // This needs the item's final id, which #register has just set: an item `task1` gets the
    // definition `task1_definition`.
    definitionRef.id = this.#newId(`${item.id}_definition`);
    if (kind === "Stage") this.#fillStage(definitionRef, shape);
    this.#addCriteria(item, shape, stage);
    return item;
  }

  /**
   * A criterion hangs on its owner, but its sentry belongs to the stage around that owner. For an
   * item that is itself a stage, this is the outer one.
   */
  #addCriteria(owner: Element, host: Shape, stage: Element): void {
    for (const shape of criteriaOn(this.#model, host)) {
      const { kind, properties } = shape;
      const member = kind === "EntryCriterion" ? "entryCriteria" : "exitCriteria";
      // CMMN gives a plan model exit criteria only. The skipped shape gets no element, so
      // #depiction later reports it as a ModelProblem.
      if (host.kind === "CasePlanModel" && member === "entryCriteria") continue;
      const condition = writeExpression(this.#create, properties, "condition");
      const sentryRef = this.#create("cmmn:Sentry", {
        ifPart: condition && this.#create("cmmn:IfPart", { condition }),
        onParts: [],
      });
      const criterion = this.#create(`cmmn:${kind}`, {
        ...writeDescription(this.#create, properties),
        sentryRef,
      });
      this.#register(shape, criterion, {
        ...readDescription(criterion),
        ...onlySet({ condition: condition?.body }),
      });
      sentryRef.id = this.#newId(`${criterion.id}_sentry`);
      stage.sentries?.push(sentryRef);
      owner[member] = [...(owner[member] ?? []), criterion];
    }
  }

  /**
   * A timer whose trigger isn't among the shapes is written without a start trigger, and no
   * problem is raised.
   */
  #addStartTrigger(timer: Shape): void {
    const source = this.#model.shapes.find(({ id }) => id === startTriggerOf(timer));
    const definition = this.#elementOf(timer).definitionRef;
    if (!source || !definition) return;
    definition.timerStart = this.#create("cmmn:PlanItemStartTrigger", {
      sourceRef: this.#elementOf(source),
      standardEvent: standardEventOf(timer),
    });
  }

  #addOnPart(shape: Shape): void {
    const { source, target } = shape;
    // An association that leaves an exit criterion waits for the exit of the item that bears it,
    // whatever event the shape itself names. The criterion is then referenced as well.
    const isExit = source?.kind === "ExitCriterion";
    const standardEvent = isExit ? "exit" : standardEventOf(shape);
    const onPart = this.#create("cmmn:PlanItemOnPart", {
      standardEvent,
      sourceRef: this.#elementOf(sourceItemOf(shape) ?? shape),
      exitCriterionRef: isExit ? this.#elementOf(source) : undefined,
    });
    // For an exit, the shape's own `standardevent` isn't what was written, so it isn't counted as
    // held and stays in the extension.
    this.#register(shape, onPart, isExit ? {} : { standardevent: standardEvent });
    this.#elementOf(target ?? shape).sentryRef?.onParts?.push(onPart);
  }

  #annotation(shape: Shape): Element {
    const text = rawText(shape.properties, "text");
    return this.#register(shape, this.#create("cmmn:TextAnnotation", { text }), onlySet({ text }));
  }

  #association(shape: Shape): Element {
    // A missing end is replaced by the association itself, which has no element yet, so #elementOf
    // throws a problem that names it.
    const [sourceRef, targetRef] = [shape.source, shape.target].map((end) => this.#elementOf(end ?? shape));
    return this.#register(shape, this.#create("cmmn:Association", { sourceRef, targetRef }), {});
  }

  #depiction(shape: Shape): Element {
    const { kind, box, target } = shape;
    const cmmnElementRef = this.#elementOf(shape);
    // The schema asks for a label even where there is nothing to say about it.
    const label = this.#create("cmmndi:CMMNLabel");
    const about = { id: this.#newId(`${cmmnElementRef.id}_di`), cmmnElementRef, label };
    if (kind !== "Association") {
      return this.#create("cmmndi:CMMNShape", { ...about, bounds: box && this.#create("dc:Bounds", box) });
    }
    // The target is named only on edges of on parts. An artifact association already holds its
    // target itself.
    return this.#create("cmmndi:CMMNEdge", {
      ...about,
      targetCMMNElementRef: target && sourceItemOf(shape) && this.#elementOf(target),
      waypoint: lineOf(shape).map((point) => this.#create("dc:Point", point)),
    });
  }

  /** Gives a shape's element its id, and all that `standard` doesn't hold. */
  #register(shape: Shape, element: Element, standard: Properties): Element {
    // These are the parts of the record that CMMN doesn't hold in full. The children are left out,
    // as they have extensions of their own.
    const { resourceId, stencil, labels, dockers, bounds } = shape.record;
    element.id = this.#newId(textOf(shape.properties, "overrideid") || resourceId);
    element.extensionElements = this.#extension(
      { resourceId, stencil, labels, dockers, bounds },
      shape.properties,
      standard,
    );
    this.#elements.set(shape, element);
    return element;
  }

  /**
   * A property is dropped when `standard` has its key, even if the two values differ, so
   * `standard` may name only what can be read back. The filtered properties replace any that the
   * record brings along.
   */
  #extension(record: object, properties: Properties, standard: Properties): Element {
    const others = Object.entries(properties).filter(([key]) => !(key in standard));
    const body = JSON.stringify({ ...record, properties: Object.fromEntries(others) });
    return this.#create("cmmn:ExtensionElements", { values: [this.#create(extensionType, { body })] });
  }

  #elementOf(shape: Shape): Element {
    const element = this.#elements.get(shape);
    if (element) return element;
    throw new ModelProblem(`${call(shape)} isn't placed or connected as CMMN needs it. Validate the model.`);
  }

  /** An unused id, in the characters that the library reads. */
  #newId(wanted: string): string {
    // Foreign characters become underscores, and an id that doesn't begin with a letter or
    // underscore gets one in front: `7 a` becomes `_7_a`, and an empty text becomes `_`.
    let id = wanted.replace(/[^\w.-]/g, "_").replace(/^(?![A-Za-z_])/, "_");
    // A repeated id grows until it is free: a second `task` becomes `task_`, a third `task__`. The
    // result thus depends on the order of the calls.
    while (this.#ids.has(id)) id += "_";
    this.#ids.add(id);
    return id;
  }
}
