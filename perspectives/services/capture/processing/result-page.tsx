/*
 * Shows what came of a processed document: its files, one at a time with a download button, and
 * the raw answer as JSON. The chosen file is the state that the picker, the download and the
 * preview share. The preview hands the file's id and the result's query to the page viewer of the
 * capture tasks, which loads and draws the pages. Without files only the JSON tab remains.
 */
import { Box, Button } from "@mui/material";
import { DownloadSimpleIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { saveDocument } from "#base/file";
import {
  captureErrorText,
  type FileReference,
  getCaptureSessionFile,
} from "#perspectives/services/clients/capture";
import { notify } from "#shell/context";
import { JsonViewer } from "#shell/json";
import { Choice, OpenedBar, TabbedView } from "#shell/widgets";
import { CaptureFileValidation, useFilePages } from "../tasks/capture-file-validation.tsx";

export interface ProcessingResult {
  name: string;
  files: readonly FileReference[];
  answer: object;
  /** For calls on the result's files. */
  query: string;
}

/** What a service or a workflow has made of a document, in place of the list of runs. */
export function ResultPage({ result, onClose }: { result: ProcessingResult; onClose(): void }) {
  const { files, answer, query } = result;
  // An index into the tabs below, so 0 means "Files" when there is a file and "JSON" when there is
  // none.
  const [tab, setTab] = useState(0);
  // Undefined for a result without files, which hides the picker, the button and the "Files" tab
  // together.
  const [file, setFile] = useState(files[0]);
  async function download({ name, value, contentType }: FileReference): Promise<void> {
    const content = await getCaptureSessionFile(value, "blob", { query, isAction: true });
    // A file without a name is saved under its id, the same fallback that the picker uses for its
    // label.
    if (content.ok) saveDocument(name || value, content.data, contentType);
    else notify("error", captureErrorText(content));
  }
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar listName="Runs" name={result.name} onClose={onClose}>
        {file && (
          <>
            <Box sx={{ flex: "0 1 300px", minWidth: 0 }}>
              <Choice
                dense
                aria-label="File"
                value={file.value}
                choices={files.map(({ name, value }) => ({ val: value, label: name || value }))}
                onChange={(id) => setFile(files.find(({ value }) => value === id))}
              />
            </Box>
            <Button startIcon={<DownloadSimpleIcon size={16} />} onClick={() => download(file)}>
              Download
            </Button>
          </>
        )}
      </OpenedBar>
      <TabbedView
        open={tab}
        onOpen={setTab}
        tabs={[
          ...(file
            ? [
                {
                  label: "Files",
                  bare: true,
                  content: <FilePreview key={file.value} fileId={file.value} query={query} />,
                },
              ]
            : []),
          { label: "JSON", content: <JsonViewer jsonValue={answer} /> },
        ]}
      />
    </Box>
  );
}

/**
 * The caller keys this by file id. useFilePages keeps the source of its first render, so without
 * the key another choice would go on showing the old file. The empty objectId means that a file
 * the service has lost can't be fetched again, and the viewer says so in its status.
 */
function FilePreview({ fileId, query }: { fileId: string; query: string }) {
  return <CaptureFileValidation pages={useFilePages({ fileId, query, objectId: "" })} />;
}
