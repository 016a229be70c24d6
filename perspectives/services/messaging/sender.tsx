import { Alert } from "@mui/material";
import { PaperPlaneTiltIcon } from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import type { Sent } from "#perspectives/services/clients/messaging";
import { type Draft, splitRecipients } from "#perspectives/services/clients/messaging";
import { BusyButton, type Form, FormScreen, UnsavedGuard, useBusyKeys } from "#shell/widgets";
import { type JobKind, JobStatus, recordJob } from "./job-status.tsx";

export const recipientsField = (label: string) => ({
  label,
  required: true,
  check: (text: string) => (splitRecipients(text).length === 0 ? "Enter at least one recipient." : undefined),
});

export const recipientsHelp = "Separate several with commas or semicolons.";

interface SenderProps<Values extends Draft> {
  kind: JobKind;
  form: Form<Values>;
  send(values: Values): Promise<Sent>;
  children: ReactNode;
}

/** The frame of a sender: its fields, the button that sends them, and the jobs that it has sent. */
export function Sender<Values extends Draft>({ kind, form, send, children }: SenderProps<Values>) {
  const busy = useBusyKeys();
  const [outcome, setOutcome] = useState<Sent>();
  const problem = outcome?.ok === false ? outcome : undefined;

  async function sendJob(values: Values): Promise<boolean> {
    setOutcome(undefined);
    const result = await send(values);
    setOutcome(result);
    if (result.ok) recordJob({ id: result.data, kind, destination: values.recipients });
    return result.ok;
  }

  return (
    <FormScreen>
      <UnsavedGuard hasChanges={form.changed.length > 0} onDiscard={form.discard}>
        <p>What you entered hasn't been sent.</p>
      </UnsavedGuard>
      {children}
      {problem && <Alert severity={problem.mayBeSent ? "warning" : "error"}>{problem.reason}</Alert>}
      <div className="buttons">
        <BusyButton
          variant="contained"
          color="primary"
          startIcon={<PaperPlaneTiltIcon />}
          busy={busy.has("send")}
          onClick={() => busy.during("send", () => form.submit(sendJob))}
        >
          {problem?.mayBeSent ? "Send again" : "Send"}
        </BusyButton>
      </div>
      <JobStatus kind={kind} />
    </FormScreen>
  );
}
