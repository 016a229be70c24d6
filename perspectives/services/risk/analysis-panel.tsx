import { Alert, Box, Button } from "@mui/material";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { type ContentObject, readMeantVersion } from "#content/objects";
import type { ObjectPanelProps } from "#content/panels";
import { readObjectContent } from "#content/transfers";
import { quarrowStatusText, type UploadOptions } from "#perspectives/services/clients/risk";
import type { ApiResult } from "#shell/net";
import { FormScreen, OpenedBar, ProgressWithLabel, Tag } from "#shell/widgets";
import { riskServiceErrorText } from "./risk-report.ts";

export type AnalysisPanelProps = ObjectPanelProps & { onClose(): void };

type Upload = (content: Blob, options: UploadOptions) => Promise<ApiResult>;

/** The work of a panel on its object. One task runs at a time, and ends with the panel. */
export function useAnalysis(object: ContentObject) {
  const running = useRef<AbortController>(null);
  const [progress, setProgress] = useState<{ caption: string; value: number }>();
  const [problem, setProblem] = useState("");
  useEffect(() => () => running.current?.abort(), []);

  async function run(task: (signal: AbortSignal) => Promise<void>): Promise<void> {
    running.current?.abort();
    const own = new AbortController();
    running.current = own;
    setProblem("");
    await task(own.signal);
    if (running.current === own) setProgress(undefined);
  }

  /** Sends the object's content. `onAnswer` gets only answers that report no failure. */
  const analyze = (upload: Upload, onAnswer: (answer: unknown) => void) =>
    run(async (signal) => {
      setProgress({ caption: "Reading the document", value: 0 });
      const version = await readMeantVersion(object);
      if (signal.aborted || !version) return;
      const content = await readObjectContent(version, signal);
      if (signal.aborted) return;
      if (!content.ok) return setProblem(content.reason);
      if (content.data.size === 0) return setProblem("The document is empty.");
      const onProgress = (value: number) =>
        setProgress({ caption: value < 100 ? "Sending the document" : "Waiting for the analysis", value });
      const result = await upload(content.data, { signal, onProgress });
      if (signal.aborted) return;
      if (!result.ok) return setProblem(riskServiceErrorText(result.data) || result.reason);
      const failure = quarrowStatusText(result.data);
      if (failure) setProblem(failure);
      else onAnswer(result.data);
    });

  const stop = () => running.current?.abort();
  return { progress, problem, isBusy: progress !== undefined, run, analyze, stop, setProgress, setProblem };
}

interface FrameProps extends AnalysisPanelProps {
  title: string;
  analysis: ReturnType<typeof useAnalysis>;
  fields?: ReactNode;
  buttons: ReactNode;
  /** The result. */
  children: ReactNode;
}

export function AnalysisPanel({ object, onClose, title, analysis, fields, buttons, children }: FrameProps) {
  const { progress, problem, stop } = analysis;
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar listName="Library" name={object.name} tags={<Tag>{title}</Tag>} onClose={onClose} />
      <FormScreen>
        {fields}
        <div className="buttons">
          {buttons}
          {progress && <Button onClick={stop}>Stop</Button>}
        </div>
        {progress && <ProgressWithLabel {...progress} />}
        {problem && <Alert severity="error">{problem}</Alert>}
        {children}
      </FormScreen>
    </Box>
  );
}
