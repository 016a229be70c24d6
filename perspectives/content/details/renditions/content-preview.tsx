import { Button, styled, Typography } from "@mui/material";
import { useState } from "react";
import { JsonViewer } from "#shell/json";
import { ProgressWithLabel, TextView } from "#shell/widgets";
import type { PreviewKind } from "./preview-kind.ts";
import { useContent } from "./use-content.ts";

export const Picture = styled("img")({
  display: "block",
  maxWidth: "100%",
  maxHeight: "100%",
  margin: "auto",
  objectFit: "contain",
});

const Document = styled("iframe")({ display: "block", width: "100%", height: "100%", border: 0 });

const Middle = styled("div")({
  display: "flex",
  flexDirection: "column",
  alignItems: "center",
  justifyContent: "center",
  gap: 12,
  height: "100%",
  textAlign: "center",
  overflowWrap: "anywhere",
});

interface ContentPreviewProps {
  name: string;
  /** Where the content is. */
  address: string;
  kind: PreviewKind;
}

/** Shows content in the way that suits it: a picture, a document, a tree or a text. */
export function ContentPreview({ name, address, kind }: ContentPreviewProps) {
  const [attempt, setAttempt] = useState(0);
  const content = useContent(address, kind, attempt);
  switch (content.state) {
    case "loading":
      return (
        <Middle>
          <ProgressWithLabel value={content.progress} />
        </Middle>
      );
    case "failed":
      return (
        <Middle role="alert">
          {name} could not be loaded. {content.message}
          <Button onClick={() => setAttempt(attempt + 1)}>Try again</Button>
        </Middle>
      );
    case "file":
      return kind === "pdf" ? (
        <Document title={name} src={`${content.url}#view=FitH&navpanes=0`} />
      ) : (
        <Picture src={content.url} alt={name} />
      );
    case "json":
      return <JsonViewer jsonValue={content.value} />;
    case "text":
      return (
        <>
          {kind === "json" && <Typography sx={{ color: "failed", mb: 2 }}>Not a valid JSON</Typography>}
          <TextView text={content.text} />
        </>
      );
  }
}
