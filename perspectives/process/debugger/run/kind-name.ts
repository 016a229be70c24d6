import { inWords } from "#base/names";

/** Names that don't follow from the stencil's id. */
const ownNames: Record<string, string> = {
  HttpTask: "HTTP task",
  CMSContentTask: "Content task",
  TesselCaptureTask: "Capture task",
  agentTask: "Agent task",
  SubProcess: "Sub-process",
  EventSubProcess: "Event sub-process",
  AdhocSubProcess: "Ad-hoc sub-process",
  EventBasedGateway: "Event-based gateway",
  ThrowNoneEvent: "Intermediate event",
};

const eventPlaces: Record<string, string> = {
  Start: "start",
  Catch: "catching",
  Boundary: "boundary",
  Throw: "throwing",
  End: "end",
};

/** What the modeler's palette calls an element: "Timer boundary event" for `BoundaryTimerEvent`. */
export function kindName(stencilId: string): string {
  const ownName = ownNames[stencilId];
  if (ownName) return ownName;
  const [, place = "", trigger = ""] =
    /^(Start|Catch|Boundary|Throw|End)(?!None)(\w+)Event$/.exec(stencilId) ?? [];
  return trigger ? `${inWords(trigger)} ${eventPlaces[place]} event` : inWords(stencilId.replace("None", ""));
}
