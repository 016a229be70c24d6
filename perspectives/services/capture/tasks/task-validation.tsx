import { useEffect, useEffectEvent, useState } from "react";
import { readText } from "#base/json";
import type { Result } from "#base/result";
import type { CaptureValidationProps } from "#content/panels";
import { referenceTo } from "#perspectives/services/clients/capture";
import { type JobContext, JobStatus, useJob } from "../upload/job.tsx";
import {
  learningRequest,
  missingValues,
  problemsOf,
  readDocument,
  type ValidationRecord,
} from "../validation/extraction.ts";
import { readNodes } from "../validation/payloads.ts";
import { ValidationSession, type ValidationState } from "../validation/validation-session.ts";
import { ValidationView } from "../validation/validation-view.tsx";
import { documentOf, readStoredValues, type TaskDocument } from "./requests.ts";

/** The document of a capture task in the image widget. `newFileId` replaces a file that the service has lost. */
export default function TaskValidation({
  variables,
  newFileId = "",
  onChange,
}: CaptureValidationProps & { newFileId?: string }) {
  const [session] = useState(() => new ValidationSession());
  const job = useJob();
  const source = documentOf(variables);
  const open = (fileId: string) =>
    job.run(async (context) => {
      const record = await readTaskDocument({ ...source, fileId }, context);
      return record.ok ? session.open(record.data) : record;
    });
  const fileId = newFileId || source.fileId;
  const onFile = useEffectEvent(open);
  useEffect(() => void onFile(fileId), [fileId]);

  const onState = useEffectEvent(({ record, hasChanges }: ValidationState) => {
    const learningJson = record?.isTypeStored ? learningRequest(record) : undefined;
    const problems = record && [...problemsOf(record), ...missingValues(record)];
    onChange({ id: source.fileId, newFileId, learningJson, problems }, hasChanges);
  });
  useEffect(
    () => session.store.subscribe((state, before) => state.record !== before.record && onState(state)),
    [session],
  );
  return (
    <ValidationView session={session}>
      <JobStatus job={job} onRetry={() => open(fileId)} />
    </ValidationView>
  );
}

async function readTaskDocument(
  source: TaskDocument,
  context: JobContext,
): Promise<Result<ValidationRecord>> {
  const file = referenceTo(source.fileId, source.fileName || source.fileId);
  if (!file.ok) return file;
  context.report("Loading the values");
  const stored = await readStoredValues(source, context.options);
  // What the process couldn't extract is extracted now, but values that can't be loaded aren't replaced.
  if (!stored.ok && "status" in stored) return stored;
  const values = stored.ok ? stored.data : {};
  const documentType = readText(values.docType);
  const uimData = documentType || readNodes(values).length > 0 ? values : undefined;
  return readDocument([file.data], { documentType, uimData, query: source.query }, context);
}
