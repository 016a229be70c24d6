import type { BpmnFile } from "../language/bpmn-file.ts";
import { isOwn } from "../language/process-slots.ts";
import { isTrue, XmlElement } from "../xml/index.ts";
import type { Drawn } from "./drawing.ts";
import { stencilOf } from "./stencil-of.ts";

/** A process that is imported. One without a pool goes directly on the canvas. */
export interface ShownProcess {
  readonly pool?: XmlElement;
  /** Missing in a pool that only exchanges messages. */
  readonly process?: XmlElement;
}

/** The process whose properties the canvas takes: our own mark names it, else it is the first that can run. */
export function mainProcess(file: BpmnFile): XmlElement | undefined {
  const processes = file.roots("process");
  const shown = file.roots("collaboration").flatMap((collaboration) => collaboration.all("participant"));
  return (
    processes.find(isOwn) ??
    processes.find((process) => isTrue(process.get("isExecutable"))) ??
    shown.map((pool) => file.find(pool.get("processRef"))).find((process) => process !== undefined) ??
    processes[0]
  );
}

/** The processes of a file that belong in one model. Processes that others call are models of their own. */
export function shownProcesses(file: BpmnFile, drawings: ReadonlyMap<string, Drawn>): ShownProcess[] {
  const planes = new Set([...drawings.values()].map(({ plane }) => plane));
  const pools = file
    .roots("collaboration")
    .flatMap((collaboration) => collaboration.all("participant"))
    .map((pool): ShownProcess => {
      const process = file.find(pool.get("processRef"));
      if (!process) return { pool };
      // A diagram of the process alone shows no pool around it.
      return !drawings.has(pool.id ?? "") && planes.has(process.id ?? "") ? { process } : { pool, process };
    });

  const called = new Set(file.roots("process").flatMap(processesCalledBy));
  const others = file.roots("process").filter((process) => !pools.some((shown) => shown.process === process));
  const withSteps = others.filter((process) => hasSteps(process, file));
  const uncalled = withSteps.filter(({ id }) => !called.has(id));
  // If all call each other, the canvas must get the steps of the process whose properties it takes.
  const first = withSteps.find((process) => process === mainProcess(file)) ?? withSteps[0];
  const free = pools.length + uncalled.length > 0 || !first ? uncalled : [first];
  const isAlone = pools.length + free.length === 1;
  return [
    ...pools,
    ...free.map((process) => {
      const isDrawn = process.children.some(({ id }) => drawings.has(id ?? ""));
      const needsPool = process.child("laneSet") ? !isOwn(process) : !isDrawn && !isAlone;
      return needsPool ? inPool(file, process) : { process };
    }),
  ];
}

export const hasSteps = ({ children }: XmlElement, file: BpmnFile): boolean =>
  children.some((child) => stencilOf(child, file));

/** The ids of the other processes that a process calls. */
const processesCalledBy = (process: XmlElement): (string | undefined)[] =>
  callsIn(process)
    .map((call) => call.get("calledElement")?.trim().replace(/^.*:/, ""))
    .filter((id) => id !== process.id);

const callsIn = ({ children }: XmlElement): XmlElement[] =>
  children.flatMap((child) => (child.name === "callActivity" ? child : callsIn(child)));

/** Lanes need a pool, which files may omit. Without pools, processes that have no diagram would overlap. */
function inPool(file: BpmnFile, process: XmlElement): ShownProcess {
  const pool = new XmlElement("participant", {
    id: file.claimId(`${process.id}_pool`),
    name: process.get("name"),
    processRef: process.id,
  });
  return { pool: file.register(pool), process };
}
