import type { BpmnFile } from "../language/bpmn-file.ts";
import { stencils } from "../language/stencils.ts";
import type { XmlElement } from "../xml/index.ts";

/** The shape that an element becomes. */
export interface Found {
  readonly stencil: string;
  /** The original element type, if no stencil is equivalent. */
  readonly was?: string;
}

const byElement = new Map<string, string>();
for (const [id, { element, trigger = "" }] of stencils) {
  const key = `${element} ${trigger}`;
  if (!byElement.has(key)) byElement.set(key, id);
}
byElement.set("subProcess triggered", "EventSubProcess");
// Models have no transactions, so one is imported as a plain sub-process.
byElement.set("transaction ", "SubProcess");
byElement.set("dataOutputAssociation ", "DataAssociation");
for (const data of ["dataObject", "dataInput", "dataOutput"]) byElement.set(`${data} `, "DataObject");
byElement.set("dataStore ", "DataStore");
byElement.set("intermediateCatchEvent ", "ThrowNoneEvent");

/** Undefined for elements that have no shape. */
export function stencilOf(element: XmlElement, file: BpmnFile): Found | undefined {
  const { name } = element;
  if (name === "complexGateway") return { stencil: "InclusiveGateway", was: "complex gateway" };
  if (/^(start|end|boundary|intermediate(Catch|Throw))Event$/.test(name)) return eventStencil(element, file);
  const isTriggered = name === "subProcess" && element.get("triggeredByEvent") === "true";
  const stencil = byElement.get(`${name} ${isTriggered ? "triggered" : ""}`);
  return stencil === undefined ? undefined : { stencil };
}

function eventStencil(element: XmlElement, file: BpmnFile): Found {
  // What a transaction's end throws is caught like an error.
  const triggers = triggersOf(element, file).map((trigger) => trigger.replace(/^cancelEvent/, "errorEvent"));
  const known = [...triggers, ""].flatMap((trigger) => byElement.get(`${element.name} ${trigger}`) ?? []);
  // Only an event on a border has to have a trigger.
  const stencil = known[0] ?? "BoundaryErrorEvent";
  if (triggers.length > 1) return { stencil, was: "event with several triggers" };
  const [trigger = ""] = triggers;
  if (byElement.has(`${element.name} ${trigger}`)) return { stencil };
  const name = trigger.replace("EventDefinition", "").replace("compensate", "compensation");
  return { stencil, was: name ? `${name} event` : "event without a trigger" };
}

/** Resolves references to event definitions outside the process and inlines them. */
function triggersOf(element: XmlElement, file: BpmnFile): string[] {
  for (const { text } of element.all("eventDefinitionRef")) {
    const shared = file.find(text);
    if (shared && !element.children.includes(shared)) element.add(shared);
  }
  return element.children.flatMap(({ name }) => (name.endsWith("EventDefinition") ? name : []));
}
