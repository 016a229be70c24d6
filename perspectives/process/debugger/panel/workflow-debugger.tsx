/*
 * Renders the debugger's panel and connects its controls to a debug run. The main component gets
 * the session of its modeler in an effect and passes it, or its run, down to the parts. These
 * subscribe to the run's store and call the run's methods, so they share no state of their own.
 * Around them, a wrapper moves the keyboard focus when the phase of the run changes.
 */
import { Button, styled } from "@mui/material";
import { ArrowCounterClockwiseIcon, KeyIcon, PlayIcon, StopIcon, WarningIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import {
  activityName,
  type DebugRun,
  type DebugState,
  findStuckJoin,
  isReady,
} from "#perspectives/process/debugger/run";
import { TaskExecutionDialog } from "#perspectives/process/tasks";
import { JsonViewer } from "#shell/json";
import { tokens } from "#shell/theme";
import { BusyButton, focusIfLost, openDialog, TextView, useBusyKeys } from "#shell/widgets";
import { type DebugTarget, sessionOf } from "../debug-session.ts";
import { BreakpointList } from "./breakpoint-list.tsx";
import { CurrentActivities } from "./current-activities.tsx";
import { ResizablePanel } from "./resizable-panel.tsx";
import { Section, Tool } from "./section.tsx";
import { TokenDialog } from "./token-dialog.tsx";
import { VariableSection } from "./variable-section.tsx";

const Panel = styled("aside")(({ theme }) => ({
  flex: 1,
  minWidth: 0,
  padding: "4px 12px 16px",
  overflow: "auto",
  "& > header": { display: "flex", alignItems: "center", minHeight: 34 },
  "& h2": { ...theme.typography.h2, flex: 1, margin: 0 },
  "& .commands": { display: "flex", gap: 6, "& > *": { flex: "auto", minWidth: 0, padding: "0 6px" } },
  "& .message": {
    margin: "8px 0 0",
    padding: "6px 10px",
    borderRadius: tokens.radius.control,
    background: theme.vars.palette.warnSoft,
    whiteSpace: "pre-line",
    overflowWrap: "anywhere",
    userSelect: "text",
    "&[data-failed=true]": { color: theme.vars.palette.failed, background: theme.vars.palette.failedSoft },
  },
}));

/** The panel beside the modeler that steps through its model. */
export default function WorkflowDebugger(target: DebugTarget) {
  // Undefined until the first effect has run, so the first render shows nothing.
  const [session, setSession] = useState<ReturnType<typeof sessionOf>>();
  // The window's width counts only when the panel mounts; after that the user's own width stands.
  const [width, setWidth] = useState(window.innerWidth < tokens.narrowBelow ? 270 : 304);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a modeler has one session
  useEffect(() => {
    // The cleanup uses this constant rather than the state, so it stops the run of this very
    // effect even if another session has replaced it in the state.
    const own = sessionOf(target);
    setSession(own);
    // Nobody would see where the run goes.
    return () => own.run.stop();
  }, [target.modeler]);
  // The panel has narrowed the canvas by then.
  useEffect(() => session?.revealCurrent(), [session]);
  if (!session) return null;
  const { run } = session;
  return (
    <ResizablePanel inWidth={width} setWidth={setWidth}>
      <FocusKeepingPanel run={run}>
        <header>
          <h2>Debug</h2>
          {session.versionWarning && (
            <Tool label="Older version" icon={WarningIcon} color="warning" onClick={session.warnOfVersion} />
          )}
          <TokenTool run={run} />
        </header>
        <Commands run={run} />
        <CurrentActivities session={session} />
        <Message run={run} />
        <BreakpointList session={session} />
        <VariableSection run={run} />
        <Results run={run} />
        <OpenTask run={run} />
      </FocusKeepingPanel>
    </ResizablePanel>
  );
}

interface RunProps {
  run: DebugRun;
}

/** Steps disable and replace the button that has the focus. The one that Enter should press next gets it. */
function FocusKeepingPanel({ run, children }: RunProps & { children: ReactNode }) {
  const panel = useRef<HTMLElement>(null);
  // Selecting the derived phase means that the effect below runs when the phase changes, not at
  // every change of the store.
  const phase = useStore(run.store, phaseOf);
  // A ref, because remembering the phase must not cause another render.
  const lastPhase = useRef(phase);
  useEffect(() => {
    // Must be read before the next line overwrites it.
    const wasStep = lastPhase.current === "step";
    lastPhase.current = phase;
    // The phase has been recorded by now, so when a step ends, the next pass still knows that it
    // was one. During a step or an open task the focus is left alone.
    if (phase === "task" || phase === "step") return;
    // In order of preference. After a step the next step button comes first; after a run that
    // halts, it is Continue. If neither kind is enabled, the first enabled command is taken: while
    // the run goes on Continue is disabled, which leaves Stop.
    const candidates = [wasStep ? ".step" : ".continue", ".step", ".commands button"];
    const buttons = candidates.map((selector) =>
      panel.current?.querySelector<HTMLElement>(`${selector}:enabled`),
    );
    focusIfLost(buttons.find(Boolean));
  }, [phase]);
  return (
    <Panel ref={panel} aria-label="Debug" data-region="details">
      {children}
    </Panel>
  );
}

/**
 * The order of the tests matters: an open task counts as "task" even while `isRunning` is set, so
 * the focus isn't pulled to the commands behind its dialog.
 */
function phaseOf({ openTask, isRunning, busyKey }: DebugState) {
  if (openTask !== "") return "task";
  if (isRunning) return "run";
  return busyKey === "" ? "idle" : "step";
}

function TokenTool({ run }: RunProps) {
  const token = useStore(run.store, (state) => state.token);
  const open = () =>
    openDialog((onClose) => (
      <TokenDialog curToken={token} setCurToken={(next) => run.setToken(next)} onClose={onClose} />
    ));
  const label = token ? "Change token for HTTP tasks" : "Set token for HTTP tasks";
  return <Tool label={label} icon={KeyIcon} color={token ? "primary" : undefined} onClick={open} />;
}

function Commands({ run }: RunProps) {
  // Continue needs an element that the run can pass by itself. If just a waiting join is current,
  // or an element that the model no longer has, the button stays disabled.
  const { isRunning, busyKey, current } = useStore(run.store);
  // Tracks the restart apart from the run's own `busyKey`, so Restart stays available while a step
  // is busy.
  const busy = useBusyKeys();
  return (
    <div className="commands">
      <Button
        className="continue"
        variant="contained"
        color="primary"
        startIcon={<PlayIcon size={16} />}
        disabled={isRunning || busyKey !== "" || !current.some(isReady)}
        onClick={() => run.continueRun()}
      >
        Continue
      </Button>
      <Button startIcon={<StopIcon size={16} />} disabled={!isRunning} onClick={() => run.stop()}>
        Stop
      </Button>
      <BusyButton
        busy={busy.has("restart")}
        startIcon={<ArrowCounterClockwiseIcon size={16} />}
        onClick={() => busy.during("restart", () => run.restartDebugRun())}
      >
        Restart
      </BusyButton>
    </div>
  );
}

function Message({ run }: RunProps) {
  const { message, current, graph } = useStore(run.store);
  // One failed element is enough to show the whole message as a failure.
  const hasFailed = current.some(({ libAppStatus }) => libAppStatus === "error");
  // Worked out from the current elements at each render instead of being stored, so the hint goes
  // away once the join is no longer stuck.
  const stuck = findStuckJoin(graph, current);
  const reason =
    stuck && `${activityName(stuck)} waits for a path that can no longer come, as it would in a normal run.`;
  // Either part may be absent. Filtering first avoids a blank line, and with neither the text is
  // empty and no alert is rendered. Two parts stand on two lines, which the style `pre-line`
  // keeps.
  const text = [message, reason].filter(Boolean).join("\n");
  return (
    text && (
      <p className="message" role="alert" data-failed={hasFailed}>
        {text}
      </p>
    )
  );
}

/** The response of a failed request, and the results of the HTTP tasks, the latest first. */
function Results({ run }: RunProps) {
  // Three narrow subscriptions, so that a change elsewhere in the state doesn't by itself render
  // the JSON viewers again.
  const output = useStore(run.store, (state) => state.output);
  const httpResults = useStore(run.store, (state) => state.httpResults);
  const graph = useStore(run.store, (state) => state.graph);
  return (
    <>
      {output && (
        <Section title={output.contentType ? `Output (${output.contentType})` : "Output"}>
          {typeof output.content === "string" ? (
            <TextView text={output.content} />
          ) : (
            <JsonViewer jsonValue={output.content} />
          )}
        </Section>
      )}
      {[...httpResults].reverse().map(([resourceId, variables]) => {
        // A result is left out if the model no longer has its element, for there is nothing to
        // name it by, or if it brought no variables.
        const shape = graph.find(resourceId);
        return (
          shape &&
          variables.length > 0 && (
            <Section key={resourceId} title={`HTTP result of ${activityName(shape)}`}>
              <JsonViewer jsonValue={Object.fromEntries(variables.map(({ name, value }) => [name, value]))} />
            </Section>
          )
        );
      })}
    </>
  );
}

function OpenTask({ run }: RunProps) {
  // `openTask` is the key of a current entry, not the id of an element, since two paths can stand
  // at the same element. No match means no dialog.
  const task = useStore(run.store, ({ current, openTask }) => current.find(({ key }) => key === openTask));
  if (!task) return null;
  // The callbacks below keep this key, so a late answer of the dialog still goes to the task it
  // was opened for. A task that has ended is finished with its variables; otherwise it is just
  // left and stays current, so it can be opened again.
  const { key } = task;
  return (
    <TaskExecutionDialog
      executionOpen
      curActivity={task}
      curInstanceId={run.instanceIdOf(key)}
      setExecVariables={(variables) => run.setExecVariables(key, variables)}
      setTaskOverride={(overrides) => run.setTaskOverride(key, overrides)}
      onExecuteSuccess={(hasEnded, variables) =>
        hasEnded ? run.finishTask(key, variables) : run.leaveTask()
      }
    />
  );
}
