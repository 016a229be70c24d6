import { Alert } from "@mui/material";
import { PaperPlaneTiltIcon } from "@phosphor-icons/react";
import { type ReactNode, useRef, useState } from "react";
import type { Sent } from "#perspectives/services/clients/messaging";
import { type Draft, splitRecipients } from "#perspectives/services/clients/messaging";
import {
  BusyButton,
  type BusyKeys,
  FieldGrid,
  type Form,
  FormScreen,
  LinesInput,
  refuseEntries,
  StackedRow,
  UnsavedGuard,
  useBusyKeys,
} from "#shell/widgets";
import { Attachments } from "./attachments.tsx";
import { type JobKind, JobStatus, recordJob } from "./job-status.tsx";

export const recipientsField = (label: string) => ({
  label,
  required: true,
  check: (text: string) => (splitRecipients(text).length === 0 ? "Enter at least one recipient." : undefined),
});

interface SenderProps<Values extends Draft> {
  kind: JobKind;
  form: Form<Values>;
  send(values: Values): Promise<Sent>;
  subject?: ReactNode;
  /** The settings of this kind of job. */
  children: ReactNode;
}

/** A job's message with its settings, the button that sends it, and the jobs that were sent. */
export function Sender<Values extends Draft>({ kind, form, send, subject, children }: SenderProps<Values>) {
  const busy = useBusyKeys();
  const screen = useRef<HTMLDivElement>(null);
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
    <FormScreen ref={screen}>
      <UnsavedGuard hasChanges={form.changed.length > 0} onDiscard={form.discard}>
        <p>What you entered hasn't been sent.</p>
      </UnsavedGuard>
      {/* The message leaves the values alone that only this kind of job has. */}
      <Message form={form as unknown as Form<Draft>} subject={subject} busy={busy} />
      <FieldGrid columns={3}>{children}</FieldGrid>
      {problem && <Alert severity={problem.mayBeSent ? "warning" : "error"}>{problem.reason}</Alert>}
      <div className="buttons">
        <BusyButton
          variant="contained"
          color="primary"
          startIcon={<PaperPlaneTiltIcon />}
          busy={busy.has("send")}
          disabled={busy.has("attach")}
          onClick={() => busy.during("send", () => refuseEntries(screen.current, () => form.submit(sendJob)))}
        >
          {problem?.mayBeSent ? "Send again" : "Send"}
        </BusyButton>
      </div>
      <JobStatus kind={kind} />
    </FormScreen>
  );
}

const Message = ({ form, subject, busy }: { form: Form<Draft>; subject: ReactNode; busy: BusyKeys }) => (
  <>
    <StackedRow form={form} name="recipients" help="Separate several with commas, semicolons or line breaks.">
      {(field) => <LinesInput {...field} minRows={1} />}
    </StackedRow>
    {subject}
    <StackedRow form={form} name="text">
      {(field) => <LinesInput {...field} minRows={5} />}
    </StackedRow>
    <Attachments
      value={form.values.attachments}
      onChange={(value) => form.set("attachments", value)}
      busy={busy}
    />
  </>
);
