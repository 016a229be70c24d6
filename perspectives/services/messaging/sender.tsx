import { Alert } from "@mui/material";
import { PaperPlaneTiltIcon } from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import { create } from "zustand";
import { formatDateTimes } from "#base/date";
import type { Result } from "#base/result";
import { BusyButton, type Form, FormScreen, NameValueRows, UnsavedGuard, useBusyKeys } from "#shell/widgets";
import { type Draft, splitRecipients } from "./jobs.ts";

interface JobRecord {
  id: string;
  kind: string;
  /** The recipients as they were entered. */
  destination: string;
  date: string;
}

/** The jobs sent since the page was loaded, the newest first. */
const useJobs = create<{ jobs: JobRecord[] }>(() => ({ jobs: [] }));

export const recipientsField = (label: string) => ({
  label,
  required: true,
  check: (text: string) => (splitRecipients(text).length === 0 ? "Enter at least one recipient." : undefined),
});

export const recipientsHelp = "Separate several with commas or semicolons.";

interface SenderProps<Values extends Draft> {
  kind: "email" | "fax";
  form: Form<Values>;
  /** Gives the job's id. */
  send(values: Values): Promise<Result<string>>;
  children: ReactNode;
}

/** The frame of a sender: its fields, the button that sends them, and the jobs that it has sent. */
export function Sender<Values extends Draft>({ kind, form, send, children }: SenderProps<Values>) {
  const busy = useBusyKeys();
  const [problem, setProblem] = useState("");
  const jobs = useJobs((state) => state.jobs).filter((job) => job.kind === kind);

  async function sendJob(values: Values): Promise<boolean> {
    setProblem("");
    const result = await send(values);
    if (result.ok) {
      const job = { id: result.data, kind, destination: values.recipients, date: new Date().toISOString() };
      useJobs.setState((state) => ({ jobs: [job, ...state.jobs] }));
    } else {
      setProblem(result.reason);
    }
    return result.ok;
  }

  return (
    <FormScreen>
      <UnsavedGuard hasChanges={form.changed.length > 0} onDiscard={form.discard}>
        <p>What you entered hasn't been sent.</p>
      </UnsavedGuard>
      {children}
      {problem && <Alert severity="error">{problem}</Alert>}
      <div className="buttons">
        <BusyButton
          variant="contained"
          color="primary"
          startIcon={<PaperPlaneTiltIcon />}
          busy={busy.has("send")}
          onClick={() => busy.during("send", () => form.submit(sendJob))}
        >
          Send
        </BusyButton>
      </div>
      <h2>Job Status</h2>
      {jobs.length === 0 && <p className="hint">Nothing has been sent yet.</p>}
      {jobs.map(({ id, destination, date }) => (
        <div key={id}>
          <NameValueRows
            nameWidth={60}
            rows={[
              ["Job ID", <code key="id">{id}</code>],
              ["To", destination],
              ["Sent", formatDateTimes(date, false)],
            ]}
          />
        </div>
      ))}
    </FormScreen>
  );
}
