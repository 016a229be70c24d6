import { Button, styled, ToggleButton, ToggleButtonGroup, Typography } from "@mui/material";
import { CheckIcon, FloppyDiskIcon, LightningIcon, ScanIcon, UploadSimpleIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { useStore } from "zustand";
import { notify } from "#shell/context";
import { tokens } from "#shell/theme";
import {
  BusyButton,
  confirmLeave,
  openDialog,
  Tag,
  UnsavedGuard,
  useBusyKeys,
  whileSaving,
} from "#shell/widgets";
import { knownFieldTypes } from "./definition-dialogs.tsx";
import {
  EventsDialog,
  InvalidValuesDialog,
  NewFileDialog,
  SaveTypeDialog,
  sendCorrections,
} from "./document-dialogs.tsx";
import { findProblems } from "./extraction.ts";
import { ValidationSession } from "./validation-session.ts";
import { ValidationView } from "./validation-view.tsx";

const Screen = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  "& > header": {
    display: "flex",
    alignItems: "center",
    gap: 8,
    minHeight: tokens.height.bar,
    padding: "0 12px 0 16px",
  },
  "& > header > *": { flex: "none" },
  "& > header > .document": {
    display: "flex",
    alignItems: "center",
    gap: 8,
    flex: 1,
    minWidth: 0,
    marginLeft: 8,
  },
  "& .hint": { textAlign: "center", color: theme.vars.palette.soft },
}));

const steps = {
  Extract: "Upload a scan or a PDF. The service classifies it and extracts its values for you to correct.",
  New: "Upload an example, define its fields and point at their values. Then save it as a new document type.",
};

type Step = keyof typeof steps;

/** Extracts a document's values for correction, or defines a new document type on an example. */
export default function CaptureValidation() {
  const [session] = useState(() => new ValidationSession());
  const { record, hasChanges, wasSent } = useStore(session.store);
  const [step, setStep] = useState<Step>("Extract");
  const busy = useBusyKeys();

  const choose = (chosen: Step) =>
    confirmLeave(() => {
      setStep(chosen);
      void session.clear();
      if (chosen === "New") void knownFieldTypes();
    });
  const upload = () =>
    openDialog((close) => <NewFileDialog session={session} isNewDocument={step === "New"} onClose={close} />);
  const saveType = () =>
    record && openDialog((close) => <SaveTypeDialog session={session} record={record} onClose={close} />);
  async function finish(): Promise<void> {
    if (!record?.isTypeStored) return saveType();
    const problems = await findProblems(record);
    if (!problems.ok)
      return notify("error", `The values couldn't be checked, so they weren't sent.|${problems.reason}`);
    /** Only what was checked, also when the values have changed since. */
    async function send(): Promise<boolean> {
      const result = await sendCorrections(session, record);
      if (!result.ok) notify("error", result.reason);
      return result.ok;
    }
    if (problems.data.length === 0) await send();
    else
      openDialog((close) => <InvalidValuesDialog problems={problems.data} onSend={send} onClose={close} />);
  }

  return (
    <Screen>
      <header>
        <ToggleButtonGroup
          sx={{ width: 160 }}
          exclusive
          aria-label="Step"
          value={step}
          onChange={(_, chosen) => choose(chosen ?? step)}
        >
          {Object.keys(steps).map((name) => (
            <ToggleButton key={name} value={name}>
              {name}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
        <div className="document">
          <Typography noWrap>{record?.fileArr.map(({ name }) => name).join(", ")}</Typography>
          {record?.isTypeStored && <Tag>{record.documentTypeName}</Tag>}
          {record?.isTypeStored === false && <Tag tone="warn">Unsaved type</Tag>}
          {wasSent && <Tag tone="done">Sent</Tag>}
        </div>
        <Button
          startIcon={<LightningIcon size={16} />}
          onClick={() => openDialog((close) => <EventsDialog onClose={close} />)}
        >
          Events
        </Button>
        <Button startIcon={<FloppyDiskIcon size={16} />} disabled={!record} onClick={saveType}>
          Save document type
        </Button>
        <Button {...(!record && mainLook)} startIcon={<UploadSimpleIcon size={16} />} onClick={upload}>
          Upload
        </Button>
        <BusyButton
          {...(record && mainLook)}
          busy={busy.has("finish")}
          disabled={!record}
          startIcon={<CheckIcon size={16} />}
          onClick={() => busy.during("finish", () => whileSaving(finish))}
        >
          Finish
        </BusyButton>
      </header>
      <ValidationView session={session} isTypeEditable>
        <div className="hint">
          <ScanIcon size={32} />
          <p>{steps[step]}</p>
        </div>
      </ValidationView>
      <UnsavedGuard hasChanges={hasChanges} onDiscard={session.discard}>
        <p>Your changes to this document haven't been sent to the service.</p>
      </UnsavedGuard>
    </Screen>
  );
}

const mainLook = { variant: "contained", color: "primary" } as const;
