/*
 * Shows the answer of a recorded call. ResponseView returns the first case that fits, so the order
 * of its tests matters: content goes to a viewer, and where there is none, a Note gives the
 * reason. Binary answers go to FileView, which offers to save them and adds a picture or text by
 * content type. TextOf reads that text asynchronously and appears once it is there.
 */
import { Button, styled, Typography } from "@mui/material";
import { DownloadSimpleIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { saveDocument } from "#base/file";
import { useAppContext } from "#shell/context";
import { JsonViewer, SearchableJson } from "#shell/json";
import type { ApiCallRecord } from "#shell/net";
import { readErrorFragment, type ScriptError } from "#shell/script-calls";
import { FilePicture, TextView } from "#shell/widgets";
import { fileNameOf, isTextType, sizeText } from "./file-answer.ts";

/** The answer of a call in the form that suits it. */
export function ResponseView({ record }: { record: ApiCallRecord }) {
  const { response, status } = record;
  // Plain text is rendered completely, so the window's own search finds it.
  const isPlain = useAppContext((appCtx) => appCtx.jsonSimple);
  const scriptError = record.isJSApi ? readErrorFragment(response) : null;
  // The returns begin only after the hook above, since React needs the same hooks in each render.
  if (status === "RUNNING") return <Note>Waiting for the answer.</Note>;
  if (scriptError) return <ScriptErrorView error={scriptError} />;
  // Has to precede the test for strings, which would show this marker as if it were the answer.
  if (response === "file-content") return <Note>The answer was a file that isn't kept.</Note>;
  if (response instanceof Blob) return <FileView record={record} file={response} />;
  // A bare buffer has no type, so it gets the record's, which saving then passes on.
  if (response instanceof ArrayBuffer)
    return <FileView record={record} file={new Blob([response], { type: record.contentType })} />;
  // An empty string falls through to the notes at the end.
  if (typeof response === "string" && response !== "") return <TextView text={response} />;
  if (typeof response === "object" && response !== null && !isEmptyFailure(record))
    return isPlain ? <JsonViewer jsonValue={response} /> : <SearchableJson value={response} />;
  // Tested by type and not by truth, so that 0 and false are shown as answers.
  if (typeof response === "number" || typeof response === "boolean")
    return <TextView text={String(response)} />;
  if (status === "CANCELED") return <Note>The call was canceled before an answer came.</Note>;
  // Only undefined means that the answer wasn't kept; null or an empty string from a successful
  // call gets the last note.
  if (response === undefined && status === "SUCCESS")
    return <Note>The answer wasn't kept. “Save output” in the settings keeps the next ones.</Note>;
  return <Note>The answer is empty.</Note>;
}

/**
 * Both conditions count: {} with status code 200 is a real answer and is shown, while {} with code
 * 0 is passed over in favor of a note.
 */
const isEmptyFailure = ({ response, statusCode }: ApiCallRecord) =>
  statusCode === 0 && JSON.stringify(response) === "{}";

export const Note = ({ children }: { children: React.ReactNode }) => (
  <Typography sx={{ color: "faint" }}>{children}</Typography>
);

const ScriptFailure = styled("div")(({ theme }) => ({
  userSelect: "text",
  "& h2, & h3": { ...theme.typography.h3, margin: "0 0 4px", color: theme.vars.palette.failed },
  "& pre": {
    margin: "12px 0 0",
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
    color: theme.vars.palette.soft,
  },
}));

const ScriptErrorView = ({ error }: { error: ScriptError }) => (
  <ScriptFailure>
    <h2>{error.name}</h2>
    <h3>{error.message}</h3>
    {error.stack && <pre>{error.stack}</pre>}
  </ScriptFailure>
);

/**
 * Within this module the name hides the browser's own File, so a test with instanceof has to use
 * Blob.
 */
const File = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 12,
  marginBottom: 12,
  "& small": { color: theme.vars.palette.soft, fontSize: "inherit" },
}));

const Picture = styled(FilePicture)(({ theme }) => ({
  display: "block",
  maxWidth: "100%",
  border: `1px solid ${theme.vars.palette.line}`,
  "iframe&": { height: 320 },
}));

/**
 * The two previews don't exclude each other: image/svg+xml begins with image/ and also counts as a
 * text type, so both the picture and its source appear.
 */
function FileView({ record, file }: { record: ApiCallRecord; file: Blob }) {
  const name = fileNameOf(record);
  return (
    <>
      <File>
        <span>
          {name} <small>{sizeText(file.size)}</small>
        </span>
        <Button startIcon={<DownloadSimpleIcon />} onClick={() => saveDocument(name, file, file.type)}>
          Save
        </Button>
      </File>
      {record.contentType.startsWith("image/") && <Picture file={file} name={name} />}
      {isTextType(record.contentType) && <TextOf file={file} />}
    </>
  );
}

function TextOf({ file }: { file: Blob }) {
  const [text, setText] = useState<string>();
  useEffect(() => {
    // Reading may end after the file has changed or the view is gone. The cleanup clears this
    // flag, so late content of the former file is dropped.
    let isShown = true;
    void file.text().then((content) => isShown && setText(content));
    return () => {
      isShown = false;
    };
  }, [file]);
  // Compared with undefined, so an empty file still gets its view; until the text is read, false
  // renders nothing.
  return text !== undefined && <TextView text={text} />;
}
