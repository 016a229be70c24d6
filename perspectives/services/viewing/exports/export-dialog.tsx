/*
 * Collects redaction rows in two tables and exports the document's stored content with them
 * applied. The dialog holds format, action and rows as state; on confirmation the rows are checked
 * against the page sizes of the shown publication, the content is found among the document's
 * renditions, and the export is requested. Its result then goes to the chosen action, such as a
 * download or a new version. A failure at any step comes back as a `Result`, whose reason is shown
 * while the dialog stays open.
 */
import { Box, Typography } from "@mui/material";
import { useState } from "react";
import { failure, type Result } from "#base/result";
import {
  contentAddress,
  type ExportFormat,
  exportPublication,
  type Publication,
} from "#content/publications";
import { listRenditions } from "#content/renditions";
import { installationSetting } from "#shell/settings";
import { Choice, DialogFrame, FieldGrid, type RunningDialog, StackedField } from "#shell/widgets";
import { MessageLine } from "../publication/publication-status.tsx";
import { isPrimary } from "../publication/viewer-data.ts";
import { RowsEditor, type TextColumn, TextFields } from "../rows-editor.tsx";
import { type ExportAction, exportActionLabels, exportActions } from "./export-names.ts";
import { type ExportOwner, handleExportResult } from "./export-results.ts";
import { FormatField } from "./format-field.tsx";
import { pageSizesOf, redactedPages, type ScriptRow, type ZoneRow } from "./redaction-script.ts";

/**
 * The pages column has to stay last, because the zone columns are built by cutting this list
 * before its last entry.
 */
const scriptColumns: TextColumn<keyof ScriptRow>[] = [
  { key: "comment", label: "Comment" },
  { key: "hyperlink", label: "Hyperlink" },
  { key: "lognote", label: "Log note" },
  { key: "pages", label: "Pages" },
];

/**
 * Puts the four edges between the shared columns and the pages: comment, hyperlink, log note,
 * left, top, right, bottom, pages.
 */
const zoneColumns: TextColumn<keyof ZoneRow>[] = [
  ...scriptColumns.slice(0, -1),
  { key: "left", label: "Left", numeric: true },
  { key: "top", label: "Top", numeric: true },
  { key: "right", label: "Right", numeric: true },
  { key: "bottom", label: "Bottom", numeric: true },
  ...scriptColumns.slice(-1),
];

const pagesHelp =
  "The value for pages includes a comma-separated list, a range, or a combination of numbers specifying the pages " +
  "where the redaction zone is to be applied. A blank value implies that the zone is to be applied to all pages of " +
  'the document. Examples "", "1", "1,2", "1-4", "1,3-4" (Order is not important).';

interface ScriptRowsEditorProps<Key extends string> {
  title: string;
  columns: TextColumn<Key>[];
  inputScript: Record<Key, string>[];
  /**
   * Receives the whole new list, which replaces the one in the dialog's state.
   */
  outScript(rows: Record<Key, string>[]): void;
}

function ScriptRowsEditor<Key extends string>({
  title,
  columns,
  inputScript,
  outScript,
}: ScriptRowsEditorProps<Key>) {
  // A new row needs every column's key, even if blank. `readZone` tells a zone from a whole-page
  // row by the presence of `left`, so a zone with blank edges is refused instead of redacting
  // whole pages.
  const entries = columns.map(({ key }) => [
    key,
    key === "hyperlink" ? installationSetting("REACT_APP_DEV_URL") : "",
  ]);
  return (
    <div className="whole">
      <Typography variant="h3" sx={{ mb: "6px" }}>
        {title}
      </Typography>
      <RowsEditor<Record<Key, string>>
        label={title}
        rows={inputScript}
        onChange={outScript}
        newRow={Object.fromEntries(entries)}
      >
        {(row, replace) => <TextFields columns={columns} row={row} onChange={replace} />}
      </RowsEditor>
    </div>
  );
}

interface ExportDialogProps {
  /**
   * Supplies the page sizes only. The content to export is looked up from the owner's `docObject`.
   */
  owner: ExportOwner;
  /** The publication that the viewer shows, which knows the pages. */
  publication: Publication;
  onClose(): void;
}

/** Exports a document with the redactions of a script: whole pages, and zones at fixed places. */
export function ExportDialog({ owner, publication, onClose }: ExportDialogProps) {
  const [format, setFormat] = useState<ExportFormat>("pdf");
  const [action, setAction] = useState<ExportAction>("download");
  // Kept apart from the zones so that each table edits its own list; they are joined only when the
  // export runs.
  const [scriptRows, setScriptRows] = useState<ScriptRow[]>([]);
  const [zoneRows, setZoneRows] = useState<ZoneRow[]>([]);
  const [message, setMessage] = useState("");

  async function run({ signal, stay, close }: RunningDialog) {
    // Clears the reason of an earlier attempt, which would otherwise stay visible during this one.
    setMessage("");
    // Both kinds fit in one list, since a page collects the boxes of all rows that cover it,
    // whichever table they come from.
    const rows = [...scriptRows, ...zoneRows];
    const exported = await exportByScript(owner, publication, format, rows, signal);
    // Has to come before the result is handled: a cancelled export must neither be saved nor show
    // an error. From the next line on the signal is no longer passed along, so cancelling doesn't
    // interrupt the saving.
    if (signal.aborted) return stay();
    // A failed export passes through unchanged, so one check below serves both steps.
    const result = exported.ok ? await handleExportResult(exported.data, action, owner) : exported;
    return result.ok ? close() : stay(() => setMessage(result.reason));
  }

  return (
    <DialogFrame
      open
      title={`Export ${owner.docObject.name}`}
      width="large"
      onClose={onClose}
      main={{ label: "Export", run }}
    >
      <Box component="p" sx={{ pb: "8px" }}>
        Exports the stored document with the redactions below. Markups and redactions that are drawn in the
        viewer apply only to the viewer's own export.
      </Box>
      <FieldGrid columns={2}>
        <FormatField value={format} onChange={setFormat} />
        <StackedField label="Result">
          {(field) => (
            <Choice
              {...field}
              choices={exportActions.map((val) => ({ val, label: exportActionLabels[val] }))}
              value={action}
              onChange={(val) => setAction(val as ExportAction)}
            />
          )}
        </StackedField>
        <ScriptRowsEditor
          title="Redact pages"
          columns={scriptColumns}
          inputScript={scriptRows}
          outScript={setScriptRows}
        />
        <ScriptRowsEditor
          title="Redact zones, in points from the top left corner"
          columns={zoneColumns}
          inputScript={zoneRows}
          outScript={setZoneRows}
        />
        <Typography className="whole" variant="caption" color="textSecondary">
          {pagesHelp}
        </Typography>
        <div className="whole">
          <MessageLine message={message} onClear={() => setMessage("")} />
        </div>
      </FieldGrid>
    </DialogFrame>
  );
}

/** The rows also become tags of the export, which are its redaction log. */
async function exportByScript(
  { docObject }: ExportOwner,
  publication: Publication,
  format: ExportFormat,
  rows: ScriptRow[],
  signal: AbortSignal,
): Promise<Result<Publication>> {
  const sizes = pageSizesOf(publication);
  // Without sizes a blank pages value would become the range 1-0 and be refused with a puzzling
  // message. An export without rows needs no sizes and goes on.
  if (rows.length > 0 && sizes.length === 0)
    return failure("The publication doesn't tell the sizes of its pages.");
  // With rows, the list has an entry for each page, redacted or not: one row for page "2" of three
  // gives indexes 0, 1 and 2, with a box only at index 1. Without rows it stays undefined.
  const pages = rows.length > 0 ? redactedPages(rows, sizes) : undefined;
  // Invalid rows end the export here, before any request is made.
  if (pages && !pages.ok) return pages;
  const renditions = await listRenditions(docObject, signal);
  if (!renditions.ok) return renditions;
  // If several renditions are primary, the last in the list wins.
  const primary = renditions.data.findLast(isPrimary);
  if (!primary) return failure("The document has no content.");
  return exportPublication(
    { url: contentAddress(primary), name: primary.name, format, pages: pages?.data, tags: rows },
    signal,
  );
}
