/*
 * Mounts the modeler for the open model, follows whether it has changes, and deploys or closes it.
 * The modeler lives outside React: a ref callback starts it, an abort signal ends it, and its
 * change events come back as state. Deploying and closing both read the modeler first, because
 * reading commits text that is still in a field. A successful deployment closes the page, while a
 * failed one leaves the model open with its edits.
 */
import { Box, styled } from "@mui/material";
import { useCallback, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { readText } from "#base/json";
import { messageOf } from "#base/result";
import { ModelBar } from "#perspectives/process/models";
import { validationErrorsOf } from "#perspectives/process/services";
import { notify, useAppContext } from "#shell/context";
import { setCanvasOpen } from "#shell/perspective";
import { confirmLeave, ModelerWarningBanner, UnsavedGuard } from "#shell/widgets";
import { isDiagram } from "./decision-kind.ts";
import { deployDecision, showIssues, validateDecision } from "./decision-requests.ts";
import { type Modeler, mountModeler } from "./modelers.ts";
import { closeDecision, type OpenDecision } from "./open-decision.ts";

/**
 * Without a minimum height of 0, a flex item doesn't shrink below its content, and a tall modeler
 * would stretch the page.
 */
const Place = styled("div")({
  display: "flex",
  flex: 1,
  minHeight: 0,
  "& > *": { flex: 1, minWidth: 0 },
});

/** An open decision table or diagram: its bar and its modeler. */
export default function ModelerPage({ decision: { json, version } }: { decision: OpenDecision }) {
  const [modeler, setModeler] = useState<Modeler>();
  const [isChanged, setChanged] = useState(false);
  const [isWarned, setWarned] = useState(false);
  const canSave = useAppContext(({ config }) => config.process.allow_decision_model_save !== false);
  const name =
    readText(json.name) || readText(json.key) || (isDiagram(json) ? "New diagram" : "New decision table");
  useEffect(() => {
    setCanvasOpen(true);
    return () => setCanvasOpen(false);
  }, []);
  // React calls this with the element and runs the returned function when the element goes or the
  // callback changes. It changes only with the json, so a render caused by an edit doesn't mount
  // the modeler again and lose that edit.
  const mount = useCallback(
    (place: HTMLDivElement) => {
      // Each mount has its own controller. If the page closes or gets another model while the
      // modeler is still loading, the aborted signal keeps the late one out of the state.
      const end = new AbortController();
      setChanged(false);
      mountModeler(place, json, { onChange: () => setChanged(true), signal: end.signal }).then(
        (mounted) => end.signal.aborted || setModeler(mounted),
        (error) => notify("error", `The model could not be opened.|${messageOf(error)}`),
      );
      return () => end.abort();
    },
    [json],
  );

  const deploy = async () => {
    if (!modeler) return;
    // Reading may raise a change event; flushSync renders the state it sets before the request
    // begins.
    const model = flushSync(modeler.read);
    // Remembered before the modeler becomes inert, because an inert element loses the focus. After
    // a failure the user gets it back.
    const focused = modeler.element.shadowRoot?.activeElement;
    // Edits made during the request would be lost.
    modeler.element.inert = true;
    const stored = await deployDecision(model);
    modeler.element.inert = false;
    // Taken from the model just read, since the name may have been edited after opening.
    const title = readText(model.name) || readText(model.key) || name;
    if (stored.ok) {
      notify("success", `${title} is deployed.`);
      return closeDecision();
    }
    if (focused instanceof HTMLElement) focused.focus();
    // A failure that carries validation errors is shown issue by issue; any other shows its
    // reason.
    const issues = validationErrorsOf(stored);
    if (issues.length > 0) showIssues(issues);
    else notify("error", `${title} could not be deployed.|${stored.reason}`);
  };
  const close = () => {
    // The guard must know of text that is still being typed.
    flushSync(() => modeler?.read());
    confirmLeave(closeDecision);
  };
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <ModelBar
        listName="Decision Models"
        name={name}
        version={version}
        isChanged={isChanged}
        isReady={modeler !== undefined}
        canSave={canSave}
        saveLabel="Deploy"
        onValidate={async () => modeler && validateDecision(modeler.read())}
        onSave={deploy}
        onClose={close}
      />
      {!isWarned && <ModelerWarningBanner outClosing={() => setWarned(true)} />}
      <Place ref={mount} />
      <UnsavedGuard hasChanges={isChanged} onDiscard={closeDecision}>
        Your changes to {name} will be lost.
      </UnsavedGuard>
    </Box>
  );
}
