import { styled, Typography } from "@mui/material";
import { useEffect, useState } from "react";
import { textOfFile } from "#base/file";
import { type Result, success } from "#base/result";
import { JsonViewer } from "#shell/json";
import { type Expected, expectFile, isHtmlPage, request, serviceRequest } from "#shell/net";
import { FilePicture, LoadStatus, ProgressWithLabel, TextView, useLoad } from "#shell/widgets";
import type { PreviewKind } from "./preview-kind.ts";

const fitting = {
  display: "block",
  maxWidth: "100%",
  maxHeight: "100%",
  margin: "auto",
  objectFit: "contain",
} as const;

export const Picture = styled("img")(fitting);

const FittingPicture = styled(FilePicture)({ ...fitting, "iframe&": { height: "100%", border: 0 } });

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
  mimeType: string;
  kind: PreviewKind;
}

/** Shows content in the way that suits it: a picture, a document, a tree or a text. */
export function ContentPreview({ name, address, mimeType, kind }: ContentPreviewProps) {
  const [progress, onProgress] = useState(0);
  const content = useLoad(address, async (signal): Promise<Result<unknown>> => {
    const isJson = kind === "json";
    const answer = await request<unknown>(
      serviceRequest("get", address, { responseType: isJson ? undefined : "blob", isAction: true, signal }),
      isJson ? expectJsonOrText : expectFile(mimeType),
      { quiet: true, progressKind: "download", onProgress },
    );
    return answer.ok && kind === "text" ? success(await textOfFile(answer.data as Blob)) : answer;
  });
  if (content.status === "loading")
    return (
      <Middle>
        <ProgressWithLabel value={progress} />
      </Middle>
    );
  if (content.status === "failed") return <LoadStatus load={content} name="content" />;
  const { data } = content;
  if (data instanceof Blob)
    return kind === "pdf" ? (
      <PdfPreview name={name} file={data} />
    ) : (
      <FittingPicture name={name} file={data} />
    );
  if (typeof data !== "string") return <JsonViewer jsonValue={data} />;
  return (
    <>
      {kind === "json" && <Typography sx={{ color: "failed", mb: 2 }}>Not a valid JSON</Typography>}
      <TextView text={data} />
    </>
  );
}

/** Parsed JSON, or the text that isn't valid JSON. */
const expectJsonOrText: Expected<unknown> = {
  read(response) {
    const { data } = response;
    if (data instanceof Blob || isHtmlPage(response)) return null;
    if (typeof data === "string") console.log("Not a valid JSON", data);
    return data ?? "";
  },
};

function PdfPreview({ name, file }: { name: string; file: Blob }) {
  const [url, setUrl] = useState("");
  useEffect(askBeforeFrameLeaves, []);
  useEffect(() => {
    // The type decides what the browser does with a frame's content, so it isn't left to the service.
    const objectUrl = URL.createObjectURL(new Blob([file], { type: "application/pdf" }));
    setUrl(objectUrl);
    return () => URL.revokeObjectURL(objectUrl);
  }, [file]);
  return url && <Document title={name} src={`${url}#view=FitH&navpanes=0`} />;
}

/**
 * A link in a PDF file can lead the whole window to a page that looks like the app's sign-in. Browsers show no such file in
 * a sandboxed frame, so they are made to ask first.
 */
function askBeforeFrameLeaves() {
  const listening = new AbortController();
  const ask = (event: Event) => {
    if (document.activeElement instanceof HTMLIFrameElement) event.preventDefault();
  };
  window.addEventListener("beforeunload", ask, listening);
  return () => listening.abort();
}
