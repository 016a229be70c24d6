/*
 * Lays out an open process model: the bar on top, below it the modeler and, for a model opened to
 * be debugged, the debugger. React renders only an empty place for the modeler; placeModeler gets
 * that element as a ref and fills it. The modeler's state lives outside the component and is read
 * through hooks, which is why saving and validating need no model from here.
 */
import { Box, styled } from "@mui/material";
import { Suspense, useEffect } from "react";
import { defineWorkflowModeler } from "#modelers/workflow";
import { WorkflowDebugger } from "#perspectives/process/debugger";
import { ModelBar } from "#perspectives/process/models";
import { useAppContext } from "#shell/context";
import { setCanvasOpen } from "#shell/perspective";
import { ConfirmationDialog, ModelerWarningBanner, onDemand, openDialog, PrintedAlone } from "#shell/widgets";
import {
  hasChanges,
  leaveModel,
  modelerSignal,
  placeModeler,
  setWarned,
  useIsReady,
  useIsWarned,
  useLoadedModeler,
} from "./modeler.ts";
import { nameOf } from "./open-model.ts";
import { processList } from "./process-kind.ts";
import { saveModel, validateModel } from "./save-model.ts";
import type { OpenModel } from "./stored-model.ts";

/**
 * The workflow-modeler element is put directly into this one and has to fill it. A minimum width
 * of 0 lets both shrink below the width of their content.
 */
const Place = styled("div")({
  display: "flex",
  flex: 1,
  minWidth: 0,
  "& > workflow-modeler": { flex: 1, minWidth: 0 },
});

/**
 * The place exists only after the custom element is defined, so placeModeler isn't called too
 * early. Made once, outside the page: a component created during rendering would be a new one each
 * time, and its element would be replaced.
 */
const ModelerPlace = onDemand(async () => {
  await defineWorkflowModeler();
  return { default: () => <Place ref={placeModeler} /> };
});

function askToDiscard(model: OpenModel): void {
  openDialog((onClose) => (
    <ConfirmationDialog
      dialogOpen
      danger
      title="Discard changes"
      buttonCaption="Discard"
      onDialogClose={(confirmed) => {
        // Closes the question whatever the answer; the model is left only on a yes.
        onClose();
        if (confirmed) leaveModel(model);
      }}
    >
      Your changes to {nameOf(model)} will be lost. To go on with an unfinished model later, export it to a
      file first.
    </ConfirmationDialog>
  ));
}

/** An open process model: its bar and the modeler. */
export default function ModelerPage({ model }: { model: OpenModel }) {
  // isChanged is just for the bar. Closing asks hasChanges() at the moment of the click instead of
  // relying on the last rendering.
  const { version, isChanged } = model;
  const isReady = useIsReady();
  // The debugger below waits for this, as it needs a loaded modeler to work on.
  const modeler = useLoadedModeler(model);
  const isWarned = useIsWarned();
  // Only an explicit false in allow_process_model_save forbids saving; a missing setting allows
  // it.
  const config = useAppContext((appCtx) => appCtx.config.process);
  const name = nameOf(model);
  // Tied to the page and not to the model: a change of model doesn't touch the flag, and leaving
  // the page resets it.
  useEffect(() => {
    setCanvasOpen(true);
    return () => setCanvasOpen(false);
  }, []);
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <ModelBar
        listName="Process Models"
        name={name}
        isNew={model.id === null}
        version={version}
        isChanged={isChanged}
        isReady={isReady}
        canSave={config.allow_process_model_save !== false}
        onValidate={validateModel}
        onSave={saveModel}
        onClose={() => (hasChanges() ? askToDiscard(model) : leaveModel(model))}
      />
      {!isWarned && <ModelerWarningBanner outClosing={setWarned} />}
      <Box sx={{ display: "flex", flex: 1, minHeight: 0 }}>
        <Suspense>
          <ModelerPlace />
          <PrintedAlone shown="workflow-modeler" unless="qz5mc-form-control" />
        </Suspense>
        <Suspense>
          {modeler && model.openIn === "debug" && (
            <WorkflowDebugger
              modeler={modeler}
              signal={modelerSignal()}
              instance={model.instance}
              onClosed={processList.reload}
            />
          )}
        </Suspense>
      </Box>
    </Box>
  );
}
