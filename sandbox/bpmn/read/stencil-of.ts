import type { BpmnFile } from "../language/bpmn-file.ts";
import { stencils } from "../language/stencils.ts";
import type { XmlElement } from "../xml/index.ts";

/** Why an element can't come into a model, with what to do. */
export interface Unsupported {
  readonly reason: string;
}

const byElement = new Map<string, string>();
for (const [id, { element, trigger = "" }] of stencils) {
  const key = `${element} ${trigger}`;
  if (!byElement.has(key)) byElement.set(key, id);
}
byElement.set("subProcess triggered", "EventSubProcess");
// Nothing in a model can be undone as a whole, so what is left of a transaction is its steps.
byElement.set("transaction ", "SubProcess");
byElement.set("dataOutputAssociation ", "DataAssociation");
for (const data of ["dataObject", "dataInput", "dataOutput"]) byElement.set(`${data} `, "DataObject");
byElement.set("dataStore ", "DataStore");
byElement.set("intermediateCatchEvent ", "ThrowNoneEvent");

const events = new Set([
  "startEvent",
  "endEvent",
  "boundaryEvent",
  "intermediateCatchEvent",
  "intermediateThrowEvent",
]);

/** The stencil for an element; nothing if it is none that is drawn. */
export function stencilOf(element: XmlElement, file: BpmnFile): string | Unsupported | undefined {
  const { name } = element;
  if (name === "complexGateway") {
    return { reason: "Complex gateways can't be imported. Use an inclusive gateway in its place." };
  }
  if (
    /^(choreographyTask|subChoreography|callChoreography|conversation|subConversation|callConversation)$/.test(
      name,
    )
  ) {
    return { reason: "Choreographies and conversations can't be imported, only processes." };
  }
  if (events.has(name)) return eventStencil(element, file);
  const isTriggered = name === "subProcess" && element.get("triggeredByEvent") === "true";
  return byElement.get(`${name} ${isTriggered ? "triggered" : ""}`);
}

function eventStencil(element: XmlElement, file: BpmnFile): string | Unsupported {
  const [definition, ...others] = triggersOf(element, file);
  if (others.length > 0) {
    return { reason: "Events with several triggers can't be imported. Use one event for each trigger." };
  }
  // What a transaction's end throws is caught like an error.
  const trigger = definition?.replace(/^cancelEvent/, "errorEvent") ?? "";
  const stencil = byElement.get(`${element.name} ${trigger}`);
  if (stencil) return stencil;
  if (trigger === "linkEventDefinition") {
    return { reason: "Link events can't be imported. Join the two places with a sequence flow." };
  }
  return {
    reason: trigger
      ? `An event of this kind can't have the trigger "${trigger.replace("EventDefinition", "")}". Choose another one.`
      : "This event sits on an activity but has no trigger. Give it one.",
  };
}

/** What an event waits for or raises may stand outside the process. It is drawn in, so that all read it alike. */
function triggersOf(element: XmlElement, file: BpmnFile): string[] {
  for (const { text } of element.all("eventDefinitionRef")) {
    const shared = file.find(text);
    if (shared && !element.children.includes(shared)) element.add(shared);
  }
  return element.children.flatMap(({ name }) => (name.endsWith("EventDefinition") ? name : []));
}
