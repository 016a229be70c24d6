import { createStore } from "zustand";
import { readRecord } from "#base/json";
import type { WorkflowModelerElement } from "#modelers/workflow";
import { type DebugInstanceRecord, DebugRun, isBoundaryEvent } from "#perspectives/process/debugger/run";
import { appContext, dismissNotification, notify, useNotification } from "#shell/context";
import { currentTenant, leaseKeyPrefix } from "./leftovers.ts";
import { CanvasMarks } from "./marks/canvas-marks.ts";
import { debugRequests } from "./requests.ts";

export interface DebugTarget {
  /** It has loaded the model. */
  modeler: WorkflowModelerElement;
  /** Ends the session. */
  signal: AbortSignal;
  /** The running instance from which the run goes on. */
  instance?: DebugInstanceRecord;
  /** Called when the session has ended and its temporary models are deleted. */
  onClosed(): void;
}

/** Milliseconds after which a restored run warns of its older version. */
const warningDelay = 1000;

/** A debug run on the canvas of a modeler. Like the modeler, it outlives its screen. */
export class DebugSession {
  readonly run: DebugRun;
  readonly choice = createStore(() => ({
    /** The resource id of the chosen element. */
    selectedId: "",
    /** A click on an element sets or removes its breakpoint. */
    setsBreakpoints: false,
  }));
  /** Set if the instance runs an older version of its model. */
  readonly versionWarning: string | undefined;
  readonly #modeler: WorkflowModelerElement;
  readonly #marks: CanvasMarks;

  constructor({ modeler, signal, instance, onClosed }: DebugTarget) {
    this.#modeler = modeler;
    this.#marks = new CanvasMarks(modeler);
    const tenant = currentTenant();
    const { keyPrefix, release } = leaseKeyPrefix();
    const currentModel = () => readRecord(modeler.processModelJSON);
    this.run = new DebugRun(
      {
        requests: debugRequests(() => currentTenant() === tenant),
        keyPrefix,
        userId: appContext().userId,
        reveal: ({ resourceId }) => modeler.centerShape(resourceId, { ifNeeded: true }),
        pause: (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
      },
      currentModel(),
      instance,
    );
    this.#paint();
    const subscriptions = [this.run.store, this.choice].map((store) => store.subscribe(() => this.#paint()));
    const reload = () => {
      this.#marks.clear();
      this.run.setModel(currentModel());
    };
    modeler.addEventListener("change", () => this.run.setModel(currentModel()), { signal });
    modeler.addEventListener("load", reload, { signal });
    Object.assign(window, { setSelectedAct: this.setSelectedAct });

    this.versionWarning = instance && versionWarningOf(instance.modelDetails);
    const timer = setTimeout(this.warnOfVersion, warningDelay);
    signal.addEventListener("abort", async () => {
      clearTimeout(timer);
      if (this.versionWarning && useNotification.getState().current?.text === this.versionWarning)
        dismissNotification();
      for (const unsubscribe of subscriptions) unsubscribe();
      Reflect.deleteProperty(window, "setSelectedAct");
      const isClean = await this.run.close();
      release(isClean);
      if (!isClean)
        notify(
          "warning",
          "The debugger's temporary models could not be deleted.|They will be deleted later.",
        );
      onClosed();
    });
  }

  readonly warnOfVersion = (): void => {
    if (this.versionWarning) notify("warning", this.versionWarning);
  };

  /** What a click on the hover box of an element does. */
  readonly setSelectedAct = (resourceId: string): void => {
    this.choice.setState({ selectedId: resourceId });
    if (this.choice.getState().setsBreakpoints) this.toggleBreakpoint(resourceId);
  };

  toggleBreakpoint(actId: string): void {
    const { breakpoints } = this.run.store.getState();
    const others = breakpoints.filter((each) => each.type !== "activity" || each.actId !== actId);
    this.run.setBreakpoints(
      others.length < breakpoints.length ? others : [...others, { type: "activity", actId }],
    );
  }

  /** Brings the element at which the run stands into view. */
  revealCurrent(): void {
    const [element] = this.run.store.getState().current;
    if (element) this.#modeler.centerShape(element.resourceId, { ifNeeded: true });
  }

  /** Shows an element in the middle of the canvas, and chooses it. */
  centreActivity(resourceId: string): void {
    this.#modeler.centerShape(resourceId);
    this.choice.setState({ selectedId: resourceId });
  }

  #paint(): void {
    const state = this.run.store.getState();
    const { setsBreakpoints } = this.choice.getState();
    const boxed = setsBreakpoints
      ? state.graph.flowNodes
      : state.current.filter((each) => !isBoundaryEvent(each));
    this.#marks.paintProgress(state);
    const ids = new Set(boxed.map(({ resourceId }) => resourceId));
    this.#marks.showHoverBoxes(ids, this.setSelectedAct, setsBreakpoints);
  }
}

const versionWarningOf = ({ version, latestVersion }: DebugInstanceRecord["modelDetails"]) =>
  latestVersion > version
    ? `You are debugging an older version of the process. Latest version is ${latestVersion}, you are debugging version ${version}. If you choose to save it with the same name, it will create a new version.`
    : undefined;

const sessions = new WeakMap<WorkflowModelerElement, DebugSession>();

/** The session of a modeler, which begins with the first call. */
export function sessionOf(target: DebugTarget): DebugSession {
  const session = sessions.get(target.modeler) ?? new DebugSession(target);
  sessions.set(target.modeler, session);
  return session;
}
