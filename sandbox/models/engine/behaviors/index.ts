/*
 * Finds the behavior that runs a step, from its kind and from whether it belongs to a case. The
 * table for cases starts as a copy of the one for processes and then adds or replaces entries, so
 * a kind added to the first also works in cases unless it is replaced there. The spread must stay
 * first for that. Kinds whose service is lacking are still listed, so that they fail on entry with
 * a message that names the service, not as unknown kinds.
 */
import { Problem } from "#sandbox/models/expressions";
import type { Element } from "../model/process.ts";
import type { Behavior } from "./behavior.ts";
import { callActivity } from "./call-activity.ts";
import { captureTask } from "./capture-task.ts";
import { subProcess, wholeProcess } from "./containers.ts";
import { contentTask } from "./content-task.ts";
import { decisionTask } from "./decision-task.ts";
import {
  catchEvent,
  endWithError,
  pass,
  terminate,
  throwCompensation,
  throwEscalation,
  throwMessage,
  throwSignal,
} from "./events.ts";
import { eventBasedGateway, exclusiveGateway, inclusiveGateway, parallelGateway } from "./gateways.ts";
import { httpTask } from "./http-task.ts";
import { mailTask } from "./mail-task.ts";
import { sendTask } from "./message-tasks.ts";
import { asPlanItem, awaitTrigger, stage, timerListener } from "./plan-items.ts";
import { scriptTask } from "./script-task.ts";
import { missing, serviceTask } from "./service-task.ts";
import { signatureTask } from "./signature-task.ts";
import { userTask } from "./user-task.ts";

/**
 * The behavior of each kind of step, by stencil id. Start and boundary events have already fired when theirs
 * runs.
 */
const behaviors: Record<string, Behavior> = {
  StartNoneEvent: pass,
  StartTimerEvent: pass,
  StartMessageEvent: pass,
  StartSignalEvent: pass,
  StartErrorEvent: pass,
  StartEscalationEvent: pass,
  StartConditionalEvent: pass,
  StartCompensationEvent: pass,
  StartEventRegistryEvent: pass,

  CatchTimerEvent: catchEvent,
  CatchMessageEvent: catchEvent,
  CatchSignalEvent: catchEvent,
  CatchConditionalEvent: catchEvent,

  BoundaryTimerEvent: pass,
  BoundaryMessageEvent: pass,
  BoundarySignalEvent: pass,
  BoundaryErrorEvent: pass,
  BoundaryEscalationEvent: pass,
  BoundaryConditionalEvent: pass,
  BoundaryCompensationEvent: pass,

  ThrowNoneEvent: pass,
  ThrowMessageEvent: throwMessage,
  ThrowSignalEvent: throwSignal,
  ThrowEscalationEvent: throwEscalation,
  ThrowCompensationEvent: throwCompensation,

  EndNoneEvent: pass,
  EndMessageEvent: throwMessage,
  EndErrorEvent: endWithError,
  EndSignalEvent: throwSignal,
  EndEscalationEvent: throwEscalation,
  EndCompensationEvent: throwCompensation,
  EndTerminateEvent: terminate,

  ExclusiveGateway: exclusiveGateway,
  InclusiveGateway: inclusiveGateway,
  ParallelGateway: parallelGateway,
  EventBasedGateway: eventBasedGateway,

  Task: pass,
  ManualTask: pass,
  UserTask: userTask,
  ServiceTask: serviceTask,
  SendTask: sendTask,
  ReceiveTask: catchEvent,
  ScriptTask: scriptTask,
  MailTask: mailTask,
  HttpTask: httpTask,
  CMSContentTask: contentTask,
  SignatureTask: signatureTask,
  TesselCaptureTask: captureTask,
  DecisionTask: decisionTask,
  CallActivity: callActivity,
  CaseTask: callActivity,
  agentTask: missing("agents"),
  SendEventTask: missing("event registry"),

  BPMNDiagram: wholeProcess,
  SubProcess: subProcess,
  EventSubProcess: subProcess,
  AdhocSubProcess: subProcess,
};

/** The plan items that processes lack, or that act otherwise in a case. */
const caseBehaviors: Record<string, Behavior> = {
  ...behaviors,
  CasePlanModel: stage,
  Stage: stage,
  Task: awaitTrigger,
  ProcessTask: callActivity,
  Milestone: pass,
  TimerEventListener: timerListener,
  UserEventListener: awaitTrigger,
  EventListener: awaitTrigger,
};

/**
 * An element with criteria counts as a plan item. The kind Task shows the difference: in a process
 * it passes at once, while in a case it waits for a trigger if it is blocking and completes at
 * once if not.
 */
export function behaviorOf({ kind, criteria }: Element): Behavior {
  const known = criteria ? caseBehaviors : behaviors;
  // A plain lookup would also find what objects inherit, such as "constructor", and return
  // something that is no behavior. With hasOwn, such a kind ends in the Problem below.
  const behavior = Object.hasOwn(known, kind) ? known[kind] : undefined;
  if (!behavior) throw new Problem(`The sandbox doesn't know steps of the kind ${kind}`);
  // The wrapper replaces only enter, in a copy, so resume and choose still work and the shared
  // table entry stays unchanged. Each call builds a new object.
  return criteria ? asPlanItem(behavior) : behavior;
}
