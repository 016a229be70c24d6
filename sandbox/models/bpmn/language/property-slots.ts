/*
 * Translates between BPMN elements and the property records of models. A table gives the slots for
 * an element's name, with a general list as fallback. Reading collects what these slots find, and
 * writing hands them the properties that are present. Some slots look past their own element and
 * resolve references through the BpmnFile that both directions receive.
 */
import { isRecord } from "../model/json-value.ts";
import type { Properties } from "../model/model-json.ts";
import type { XmlElement } from "../xml/index.ts";
import {
  activitySlots,
  adHocSlots,
  callSlots,
  scriptSlots,
  serviceSlots,
  userTaskSlots,
} from "./activity-slots.ts";
import type { BpmnFile } from "./bpmn-file.ts";
import { boundarySlots, eventSlots, messageTaskSlots, startSlots } from "./event-slots.ts";
import { processSlots } from "./process-slots.ts";
import { attribute, choice, content, expression, type Slot, text } from "./slot.ts";

const name = text("name", attribute("name"));

/** BPMN allows several texts; models have one. */
const documentation: Slot = {
  ...text("documentation", content("documentation")),
  // Empty texts are dropped before joining. If nothing remains, the empty string turns into
  // undefined, so the property stays absent.
  read: (element) =>
    element
      .all("documentation")
      .flatMap((each) => each.text || [])
      .join("\n\n") || undefined,
};

/** The name that a developer gave an element takes the place of its generated id. */
const ownId: Slot = {
  property: "overrideid",
  // The id counts as a developer's choice only if the element also has a lumetry:resourceId.
  read: (element) => (element.get("lumetry:resourceId") ? element.id : undefined),
  write: () => {},
};

const general = [ownId, name, documentation];
const activity = [...general, ...activitySlots];

const condition: Slot = {
  property: "conditionexpression",
  read: (element) => {
    const staticValue = expression("conditionExpression").get(element);
    return staticValue ? { expression: { type: "static", staticValue } } : undefined;
  },
  write: (element, value) => {
    // Accepts the nested record that read returns as well as a plain string. A record without an
    // inner expression falls through as itself and fails the string check, so nothing is written.
    const record = isRecord(value) && isRecord(value.expression) ? value.expression.staticValue : value;
    if (typeof record === "string" && record) expression("conditionExpression").set(element, record);
  },
};

/** Models mark the default flow on the flow; BPMN names it on the source. */
const defaultFlow: Slot = {
  property: "defaultflow",
  read: (element, file) => {
    const source = file.find(element.get("sourceRef"));
    // Without the id check, a flow that has no id would count as default whenever its source names
    // none, since undefined equals undefined.
    return element.id && source?.get("default") === element.id ? true : undefined;
  },
  // The first marked flow wins, since a source that already names a default is left alone. Both
  // true and "true" count as marked.
  write: (element, value, file) => {
    const source = file.find(element.get("sourceRef"));
    const mayHaveOne = /Task$|^task$|Process$|callActivity|exclusiveGateway|inclusiveGateway/;
    if (
      `${value}` === "true" &&
      element.id &&
      source &&
      mayHaveOne.test(source.name) &&
      !source.get("default")
    ) {
      source.set("default", element.id);
    }
  },
};

/** Marks that go with a condition. They are never written, since they follow from it. */
const conditionMarks: Slot[] = [
  {
    property: "conditiontype",
    read: (element, file) => (condition.read(element, file) ? "Expression" : undefined),
    write: () => {},
  },
  {
    property: "showdiamondmarker",
    read: (element, file) => {
      // A source that can't be found counts as no choice, so its conditional flow gets the marker,
      // like one from a userTask but unlike one from an exclusiveGateway.
      const isChoice = file.find(element.get("sourceRef"))?.name.endsWith("Gateway");
      return condition.read(element, file) && !isChoice ? true : undefined;
    },
    write: () => {},
  },
];

/** A diagram may show data without a name of its own. */
const dataName: Slot = {
  ...name,
  // Falls back to the name of the referenced element. Writing is inherited from the name slot, so
  // it sets the name on the reference itself.
  read: (element, file) =>
    name.read(element, file) ??
    file.find(element.get("dataObjectRef") ?? element.get("dataStoreRef"))?.get("name"),
};

const groupName: Slot = {
  property: "name",
  read: (element, file) => file.find(element.get("categoryValueRef"))?.get("value") || undefined,
  // Adds a new root category with one value per call, so two groups with the same name don't share
  // one. The value gets its id before it is registered, because the group's reference is taken
  // from the result.
  write: (element, value, file) => {
    if (typeof value !== "string" || !value) return;
    const category = file.addRoot("category", { id: file.claimId("category") });
    const categoryValue = category.need("categoryValue");
    categoryValue.set("id", file.claimId("category_value"));
    categoryValue.set("value", value);
    element.set("categoryValueRef", file.register(categoryValue).id ?? "");
  },
};

const slots: Record<string, Slot[]> = {
  process: [...general, ...processSlots],
  participant: general,
  lane: general,
  task: activity,
  userTask: [...activity, ...userTaskSlots],
  serviceTask: [...activity, ...serviceSlots],
  sendTask: [...activity, ...messageTaskSlots],
  receiveTask: [...activity, ...messageTaskSlots],
  manualTask: activity,
  scriptTask: [...activity, ...scriptSlots],
  businessRuleTask: activity,
  callActivity: [...activity, ...callSlots],
  subProcess: activity,
  adHocSubProcess: [...activity, ...adHocSlots],
  transaction: activity,
  startEvent: [...general, ...eventSlots, ...startSlots],
  intermediateCatchEvent: [...general, ...eventSlots],
  boundaryEvent: [...general, ...eventSlots, ...boundarySlots],
  intermediateThrowEvent: [...general, ...eventSlots],
  endEvent: [...general, ...eventSlots],
  textAnnotation: [ownId, text("text", content("text")), documentation],
  dataObjectReference: [ownId, dataName, documentation],
  dataStoreReference: [ownId, dataName, documentation],
  group: [ownId, groupName, documentation],
  sequenceFlow: [...general, condition, defaultFlow, ...conditionMarks],
  association: [
    ownId,
    choice("associationdirection", attribute("associationDirection"), "None", "One", "Both"),
    documentation,
  ],
  dataInputAssociation: [ownId, documentation],
  dataOutputAssociation: [ownId, documentation],
};

/**
 * An exclusiveGateway, for example, isn't listed and gets only id, name and documentation.
 */
const slotsOf = ({ name }: XmlElement): Slot[] => slots[name] ?? general;

/** Reads an element's properties from standard BPMN. */
export function readProperties(element: XmlElement, file: BpmnFile): Properties {
  const said = slotsOf(element).map(({ property, read }) => [property, read(element, file)] as const);
  // Only undefined is dropped, so the text "false" survives. If two slots had the same property,
  // the later one would win.
  return Object.fromEntries(said.filter(([, value]) => value !== undefined));
}

/** Puts the properties that BPMN knows where it has them. All elements must be there, since some name others. */
export function writeProperties(element: XmlElement, properties: Properties, file: BpmnFile): void {
  for (const { property, write } of slotsOf(element)) {
    const value = properties[property];
    // Null passes this check, so the slots themselves have to ignore values that they can't use.
    if (value !== undefined) write(element, value, file);
  }
}
