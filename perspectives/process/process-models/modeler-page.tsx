import { Box, styled } from "@mui/material";
import { lazy, Suspense, useEffect } from "react";
import { defineWorkflowModeler } from "#modelers/workflow";
import { ModelBar } from "#perspectives/process/models";
import { useAppContext } from "#shell/context";
import { setCanvasOpen } from "#shell/perspective";
import { ConfirmationDialog, ModelerWarningBanner, openDialog } from "#shell/widgets";
import { hasChanges, leaveModel, placeModeler, setWarned, useIsReady, useIsWarned } from "./modeler.ts";
import { nameOf } from "./open-model.ts";
import { saveModel, validateModel } from "./save-model.ts";
import type { OpenModel } from "./stored-model.ts";

const Place = styled("div")({
  display: "flex",
  flex: 1,
  minHeight: 0,
  "& > workflow-modeler": { flex: 1, minWidth: 0 },
});

const ModelerPlace = lazy(async () => {
  await defineWorkflowModeler();
  return { default: () => <Place ref={placeModeler} /> };
});

function askToDiscard(model: OpenModel): void {
  openDialog((onClose) => (
    <ConfirmationDialog
      dialogOpen
      danger
      title="Discard changes"
      buttonCaption="Discard changes"
      onDialogClose={(confirmed) => {
        onClose();
        if (confirmed) leaveModel(model);
      }}
    >
      Your changes to {nameOf(model)} will be lost.
    </ConfirmationDialog>
  ));
}

/** An open process model: its bar and the modeler. */
export default function ModelerPage({ model }: { model: OpenModel }) {
  const { version, isChanged } = model;
  const isReady = useIsReady();
  const isWarned = useIsWarned();
  const config = useAppContext((appCtx) => appCtx.config.process);
  const name = nameOf(model);
  useEffect(() => {
    setCanvasOpen(true);
    return () => setCanvasOpen(false);
  }, []);
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <ModelBar
        listName="Process Models"
        name={name}
        version={version}
        isChanged={isChanged}
        isReady={isReady}
        canSave={config.allow_process_model_save !== false}
        onValidate={validateModel}
        onSave={saveModel}
        onClose={() => (hasChanges() ? askToDiscard(model) : leaveModel(model))}
      />
      {!isWarned && <ModelerWarningBanner outClosing={setWarned} />}
      <Suspense>
        <ModelerPlace />
      </Suspense>
    </Box>
  );
}
