import { useMemo } from "react";
import { parseExactJson } from "#base/json";
import { success } from "#base/result";
import { CodeEditor, changedLines, findJsonError, JsonViewer } from "#shell/json";
import type { ApiCallRecord } from "#shell/net";
import { TextView, useLoad } from "#shell/widgets";
import type { Section } from "./detail-frame.tsx";
import {
  type Draft,
  editParameter,
  editRecordHeader,
  isOpaqueBody,
  type Parameter,
  readParameters,
} from "./draft.ts";
import type { Edits } from "./edits.ts";
import { uploadOf } from "./exports/upload.ts";
import { Note } from "./response-view.tsx";
import { isJsonBody } from "./run-again.ts";
import { ValueList } from "./value-list.tsx";
import { ValueRows } from "./value-rows.tsx";

const headerRows = ({ header }: Draft): Parameter[] =>
  Object.entries(header).map(([name, value]) => ({ name, value }));

const countChanged = (rows: Parameter[], recorded: Parameter[]) =>
  rows.filter((row) => !recorded.some(({ name, value }) => name === row.name && value === row.value)).length +
  Math.max(0, recorded.length - rows.length);

/** The request's read-only tabs. */
export function readableRequest(record: ApiCallRecord, recorded: Draft): Section[] {
  const headers = headerRows(recorded);
  const parameters = readParameters(recorded.address);
  return [
    { id: "body", label: "Request", content: <SentBody record={record} recorded={recorded} /> },
    {
      id: "headers",
      label: "Headers",
      count: headers.length,
      content: <ValueList rows={headers} none="The call had no headers." />,
    },
    {
      id: "parameters",
      label: "Parameters",
      count: parameters.length,
      content: <ValueList rows={parameters} none="The address has no parameters." />,
    },
  ];
}

function SentBody({ record, recorded }: { record: ApiCallRecord; recorded: Draft }) {
  const { data } = record;
  if (isOpaqueBody(record)) return <SentFiles record={record} />;
  if (recorded.body === "") return <Note>The call had no body.</Note>;
  if (typeof data === "object") return <JsonViewer jsonValue={data} />;
  const isJson = isJsonBody(record, recorded) && !findJsonError(recorded.body);
  return isJson ? <JsonOf text={recorded.body} /> : <TextView text={recorded.body} />;
}

function JsonOf({ text }: { text: string }) {
  const value = useMemo(() => parseExactJson(text), [text]);
  return <JsonViewer jsonValue={value} />;
}

function SentFiles({ record }: { record: ApiCallRecord }) {
  const { data: upload } = useLoad(record.id, async () => success(await uploadOf(record)));
  if (record.data === "file-content") return <Note>The body was a file. It is sent again as it was.</Note>;
  const parts = upload?.kind === "multipart" ? upload.parts : [];
  return (
    <>
      <Note>The body was a form with files. It is sent again as it was.</Note>
      <ValueList rows={parts.map(({ name, value, text = value }) => ({ name, value: text }))} none="" />
    </>
  );
}

interface Editing {
  record: ApiCallRecord;
  recorded: Draft;
  edits: Edits<Draft>;
}

/** The request's editable tabs. */
export function editableRequest({ record, recorded, edits }: Editing): Section[] {
  const draft = edits.value;
  const headers = headerRows(draft);
  const parameters = readParameters(draft.address);
  const changeHeader = (index: number, { name, value }: Parameter) =>
    edits.change(editRecordHeader(draft, headers[index]?.name ?? "", name, value), `header ${index}`);
  const changeParameter = (index: number, parameter: Parameter) =>
    edits.change({ ...draft, address: editParameter(draft.address, index, parameter) }, `parameter ${index}`);
  return [
    {
      id: "body",
      label: "Body",
      changed:
        draft.body === recorded.body
          ? 0
          : changedLines(recorded.body.split("\n"), draft.body.split("\n")).size,
      isFlush: !isOpaqueBody(record),
      content: isOpaqueBody(record) ? (
        <SentFiles record={record} />
      ) : (
        <CodeEditor
          label="Body"
          value={draft.body}
          original={recorded.body}
          isJson={isJsonBody(record, draft)}
          onChange={(body) => edits.change({ ...draft, body }, "body")}
        />
      ),
    },
    {
      id: "headers",
      label: "Headers",
      count: headers.length,
      changed: countChanged(headers, headerRows(recorded)),
      isFlush: true,
      content: (
        <ValueRows
          noun="header"
          rows={headers}
          original={headerRows(recorded)}
          needsValue
          onChange={changeHeader}
        />
      ),
    },
    {
      id: "parameters",
      label: "Parameters",
      count: parameters.length,
      changed: countChanged(parameters, readParameters(recorded.address)),
      isFlush: true,
      content: (
        <ValueRows
          noun="parameter"
          rows={parameters}
          original={readParameters(recorded.address)}
          onChange={changeParameter}
        />
      ),
    },
  ];
}
