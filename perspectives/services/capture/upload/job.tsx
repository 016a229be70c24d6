/** Work of several calls, which shows its progress and can be stopped. */
import { Alert, Box, Button } from "@mui/material";
import { useEffect, useRef, useState } from "react";
import type { Result } from "#base/result";
import { captureErrorText } from "#perspectives/services/clients/capture";
import { ProgressWithLabel } from "#shell/widgets";

export interface JobContext {
  /** For each call of the job. */
  options: { isAction: true; signal: AbortSignal };
  report(caption: string, percent?: number): void;
}

export interface Job {
  progress: { caption: string; value?: number } | undefined;
  /** Why the last run failed. */
  problem: string;
  /** Stops the earlier run. Gives undefined when this one fails or is stopped. */
  run<Data>(work: (context: JobContext) => Promise<Result<Data>>): Promise<Data | undefined>;
  stop(): void;
}

/** The job ends with its component. */
export function useJob(): Job {
  const [progress, setProgress] = useState<Job["progress"]>();
  const [problem, setProblem] = useState("");
  const running = useRef<AbortController>(null);
  useEffect(() => () => running.current?.abort(), []);
  return {
    progress,
    problem,
    async run(work) {
      running.current?.abort();
      running.current = new AbortController();
      const { signal } = running.current;
      setProblem("");
      const result = await work({
        options: { isAction: true, signal },
        report: (caption, value) => signal.aborted || setProgress({ caption, value }),
      });
      if (signal.aborted) return undefined;
      setProgress(undefined);
      if (result.ok) return result.data;
      setProblem(captureErrorText(result));
      return undefined;
    },
    stop() {
      running.current?.abort();
      setProgress(undefined);
      setProblem("Stopped.");
    },
  };
}

/** With `onRetry`, a failure offers to try again. */
export function JobStatus({ job, onRetry }: { job: Job; onRetry?(): void }) {
  if (job.progress) {
    return (
      <Box
        role="status"
        sx={{
          display: "flex",
          alignItems: "center",
          gap: 3,
          "& > div": { flex: 1, minWidth: 0 },
          "& .MuiLinearProgress-root": { minWidth: 60 },
        }}
      >
        <ProgressWithLabel {...job.progress} />
        <Button onClick={job.stop}>Stop</Button>
      </Box>
    );
  }
  if (!job.problem) return null;
  return (
    <Alert severity="error" action={onRetry && <Button onClick={onRetry}>Try again</Button>}>
      {job.problem}
    </Alert>
  );
}
