/*
 * Slots for what events and message tasks refer to: times, messages, signals, escalations, errors,
 * conditions and activities. Reads resolve a reference through the file, and writes set one only
 * on an event definition that the element already has. Messages, signals, escalations and
 * activities must be registered in the file before their references are written, whereas a missing
 * error is added on the spot.
 */
import type { BpmnFile } from "./bpmn-file.ts";
import { attribute, expression, inside, type Slot, text, vendors, yesOrNo } from "./slot.ts";

const timer = "timerEventDefinition";

/** BPMN has room for one of the three. */
const time = (property: string, name: string): Slot => {
  const slot = text(property, inside(timer, expression(name)));
  return {
    ...slot,
    write: (element, value, file) => {
      // Writes only into a timer that exists and is still empty. Once one of the three has put in
      // its child, the others leave it alone; without a timer the comparison is with undefined and
      // fails.
      if (element.child(timer)?.children.length === 0) slot.write(element, value, file);
    },
  };
};

/** Names a message, signal or escalation that the whole file shares. */
const shared = (property: string, definition: string, reference: string, root: string): Slot => ({
  property,
  read: (element, file) => {
    const id = element.child(definition)?.get(reference);
    // Gives the id of the element found, so "tns:m1" becomes "m1" if only that id exists. A
    // reference that finds nothing is kept as it stands.
    return (file.find(id)?.id ?? id) || undefined;
  },
  write: (element, value, file) => {
    // The kind must match too: the id of a signal is not accepted as a message.
    if (typeof value === "string" && file.find(value)?.name === root) {
      element.child(definition)?.set(reference, value);
    }
  },
});

/**
 * Models name an error by its code, not its id. Empty codes and names are passed over, down to the
 * id, and an unknown reference stands for itself.
 */
const errorCode = (file: BpmnFile, reference: string | undefined): string | undefined => {
  const error = file.find(reference);
  return (error ? error.get("errorCode") || error.get("name") || error.id : reference) || undefined;
};

const raisedError: Slot = {
  property: "errorref",
  read: (element, file) => errorCode(file, element.child("errorEventDefinition")?.get("errorRef")),
  write: (element, value, file) => {
    const definition = element.child("errorEventDefinition");
    if (!definition || typeof value !== "string" || !value) return;
    // Events that raise the same code share one root error, as the one added for the first is
    // found here for the next.
    const known = file.roots("error").find((error) => error.get("errorCode") === value);
    // `claimId` keeps ids apart: if "error" is taken, the next new code gets "error_2".
    const error = known ?? file.addRoot("error", { id: file.claimId("error"), errorCode: value });
    definition.set("errorRef", error.id ?? "");
  },
};

export const eventSlots: Slot[] = [
  time("timeduration", "timeDuration"),
  time("timedate", "timeDate"),
  time("timecycle", "timeCycle"),
  shared("messageref", "messageEventDefinition", "messageRef", "message"),
  shared("signalref", "signalEventDefinition", "signalRef", "signal"),
  shared("escalationref", "escalationEventDefinition", "escalationRef", "escalation"),
  raisedError,
  text("condition", inside("conditionalEventDefinition", expression("condition"))),
  {
    property: "activityref",
    read: (element) => element.child("compensateEventDefinition")?.get("activityRef") || undefined,
    write: (element, value, file) => {
      // Accepts an element of any kind, as long as the file can find it.
      if (typeof value === "string" && file.find(value)) {
        element.child("compensateEventDefinition")?.set("activityRef", value);
      }
    },
  },
];

export const startSlots: Slot[] = [
  yesOrNo("isinterrupting", attribute("isInterrupting")),
  text("initiator", vendors("initiator")),
];

export const boundarySlots: Slot[] = [yesOrNo("cancelactivity", attribute("cancelActivity"))];

/** What send and receive tasks name directly. */
export const messageTaskSlots: Slot[] = [
  {
    property: "messageref",
    // Resolves the reference as `shared` does, but from an attribute of the task itself, with no
    // event definition between.
    read: (element, file) => {
      const id = element.get("messageRef");
      return (file.find(id)?.id ?? id) || undefined;
    },
    write: (element, value, file) => {
      if (typeof value === "string" && file.find(value)?.name === "message") element.set("messageRef", value);
    },
  },
];
