/*
 * Chooses the shape for an XML element and adds a note if the shape behaves differently. A table
 * built once on loading maps an element name and a trigger to a stencil id. `stencilOf` handles
 * the gateways and transactions that need replacing, passes events on to `eventStencil`, and looks
 * up the rest directly. Reading the triggers of an event can add shared definitions to the
 * element, so a call may change it.
 */
import type { BpmnFile } from "../language/bpmn-file.ts";
import type { ImportNote } from "../language/import-note.ts";
import { stencils } from "../model/stencils.ts";
import { isTrue, type XmlElement } from "../xml/index.ts";

/** The shape that an element becomes. */
export interface Found {
  readonly stencil: string;
  /** Present if models have no shape that does the same. */
  readonly note?: ImportNote;
}

const byElement = new Map<string, string>();
for (const [id, { element, trigger = "" }] of stencils) {
  // Without a trigger, the key still ends in a space, as in `dataStore `. Lookups must build it
  // the same way.
  const key = `${element} ${trigger}`;
  // If several stencils share a key, the first one in `stencils` wins.
  if (!byElement.has(key)) byElement.set(key, id);
}
// These entries are set without a check and so replace any that the loop made for the same keys.
byElement.set("subProcess triggered", "EventSubProcess");
byElement.set("dataOutputAssociation ", "DataAssociation");
for (const data of ["dataObject", "dataInput", "dataOutput"]) byElement.set(`${data} `, "DataObject");
byElement.set("dataStore ", "DataStore");
byElement.set("intermediateCatchEvent ", "ThrowNoneEvent");

const replaced = (stencil: string, was: string, after: string): Found => ({
  stencil,
  note: { before: `Was ${/^[aeiou]/.test(was) ? "an" : "a"} ${was}`, after },
});

/** Undefined for elements that have no shape. */
export function stencilOf(element: XmlElement, file: BpmnFile): Found | undefined {
  const { name } = element;
  if (name === "complexGateway") {
    return replaced("InclusiveGateway", "complex gateway", "It is now an inclusive gateway.");
  }
  if (name === "transaction") return replaced("SubProcess", "transaction", "It is now a plain sub-process.");
  // Events leave here and always get a shape, unlike other elements, which may find none in the
  // table.
  if (/^(start|end|boundary|intermediate(Catch|Throw))Event$/.test(name)) return eventStencil(element, file);
  const isTriggered = name === "subProcess" && isTrue(element.get("triggeredByEvent"));
  const stencil = byElement.get(`${name} ${isTriggered ? "triggered" : ""}`);
  return stencil === undefined ? undefined : { stencil };
}

function eventStencil(element: XmlElement, file: BpmnFile): Found {
  const triggers = triggersOf(element, file);
  const stencilFor = (trigger: string) => byElement.get(`${element.name} ${trigger}`);
  const [trigger = ""] = triggers;
  // With two or more triggers, no shape counts as exact, even if one of them has a stencil.
  const exact = triggers.length <= 1 && stencilFor(trigger);
  if (exact) return { stencil: exact };

  // Like an error, a transaction's cancellation propagates from its end event to its boundary event.
  const kept = triggers.map((each) => each.replace(/^cancel/, "error")).find(stencilFor);
  // Only a boundary event must have a trigger.
  const stencil = stencilFor(kept ?? "") ?? "BoundaryErrorEvent";
  // The stencil is already chosen at this point; links differ only in the wording of the note.
  if (trigger === "linkEventDefinition") {
    return replaced(
      stencil,
      "link event",
      "It is now a plain event; sequence flows join the links that match.",
    );
  }
  // The old name comes from the file's trigger, the new one from that of the chosen stencil. A
  // boundary event with `cancelEventDefinition` that becomes an error event was a `cancel event`
  // and is now an `error event`.
  const was = triggers.length > 1 ? "event with several triggers" : eventName(trigger);
  return replaced(stencil, was, `It is now an ordinary ${eventName(stencils.get(stencil)?.trigger ?? "")}.`);
}

/**
 * For example, `compensateEventDefinition` becomes `compensation event`.
 */
const eventName = (trigger: string): string =>
  trigger
    ? `${trigger.replace("EventDefinition", "").replace("compensate", "compensation")} event`
    : "event without a trigger";

/** Resolves references to event definitions outside the process and inlines them. */
function triggersOf(element: XmlElement, file: BpmnFile): string[] {
  for (const { text } of element.all("eventDefinitionRef")) {
    const shared = file.find(text);
    // `stencilOf` runs repeatedly for the same element, so a definition that is already a child
    // must not be added again. A duplicate would look like a second trigger.
    if (shared && !element.children.includes(shared)) element.add(shared);
  }
  // Gives one entry for each definition, including repeated kinds, so two timers count as several
  // triggers.
  return element.children.flatMap(({ name }) => (name.endsWith("EventDefinition") ? name : []));
}
