import { create } from "zustand";
import { formatDateTimes } from "#base/date";
import { splitRecipients } from "#perspectives/services/clients/messaging";
import { FormScreen, NameValueRows } from "#shell/widgets";

export type JobKind = "email" | "fax";

interface JobRecord {
  id: string;
  kind: JobKind;
  /** The recipients as they were entered. */
  destination: string;
  date: string;
}

/** The jobs sent since the page was loaded, the newest first. */
const useJobs = create<{ jobs: JobRecord[] }>(() => ({ jobs: [] }));

export const recordJob = (job: Omit<JobRecord, "date">): void =>
  useJobs.setState(({ jobs }) => ({ jobs: [{ ...job, date: new Date().toISOString() }, ...jobs] }));

/** The jobs of one kind, or all. */
export function JobStatus({ kind }: { kind?: JobKind }) {
  const jobs = useJobs((state) => state.jobs).filter((job) => !kind || job.kind === kind);
  return (
    <>
      <h2>Job Status</h2>
      {jobs.length === 0 && <p className="hint">Nothing has been sent since the app was opened.</p>}
      {jobs.map(({ id, destination, date }) => (
        <div key={id}>
          <NameValueRows
            rows={[
              ["Job ID", id],
              ["To", splitRecipients(destination).join(", ")],
              ["Sent", formatDateTimes(date, false)],
            ]}
          />
        </div>
      ))}
    </>
  );
}

export default function JobsScreen() {
  return (
    <FormScreen>
      <JobStatus />
    </FormScreen>
  );
}
