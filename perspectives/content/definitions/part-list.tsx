import { FormHelperText } from "@mui/material";
import { ListBulletsIcon } from "@phosphor-icons/react";
import { useEffect, useRef } from "react";
import { readText } from "#base/json";
import { success } from "#base/result";
import { createOnce, sendChange, sendRemoval } from "#content/objects";
import { notify } from "#shell/context";
import { expectJson } from "#shell/net";
import {
  addAction,
  DeletionDialog,
  deleteAction,
  editAction,
  FormDialog,
  type ListAction,
  PanelList,
  useForm,
  useList,
} from "#shell/widgets";
import { type Definition, pathOf } from "./definition.ts";
import { type Part, problemOf } from "./parts.ts";

interface Entry {
  id: string;
}

interface PartListProps<Row> {
  part: Part<Row>;
  definition: Definition;
  rows: readonly Row[];
}

/** The attributes, required traits or indexes of a stored definition. Each change is stored at once. */
export function PartList<Row extends Entry>(props: PartListProps<Row>) {
  const { part, rows } = props;
  const shown = useRef(rows);
  const list = useList<Row>({ load: async () => success({ rows: shown.current }) });
  useEffect(() => {
    shown.current = rows;
    list.reload();
  }, [list, rows]);
  const { one } = part.names;
  const actions: ListAction<Row>[] = [
    addAction((onClose) => <PartDialog {...props} row={part.newRow} onClose={onClose} />, `Add ${one}`),
    editAction((row, onClose) => <PartDialog {...props} row={row} onClose={onClose} />),
    deleteAction((row, onClose) => (
      <DeletionDialog
        title={`Delete ${part.nameOf(row)}`}
        onDelete={() => deleteRow(props, row)}
        onClose={onClose}
      >
        <p>
          Are you sure you want to delete the {one}: {part.nameOf(row)}?
        </p>
        <p>{part.consequence}</p>
      </DeletionDialog>
    )),
  ];
  return (
    <PanelList
      wide={false}
      list={list}
      headCells={part.headCells}
      actions={actions}
      names={part.names}
      icon={ListBulletsIcon}
    />
  );
}

function PartDialog<Row extends Entry>(props: PartListProps<Row> & { row: Row; onClose(): void }) {
  const { part, definition, rows, row, onClose } = props;
  const others = rows.filter(({ id }) => id !== row.id);
  const form = useForm(
    { row },
    { row: { label: part.title, check: (edited) => problemOf(part, edited, others) } },
  );
  const isNew = row.id === "";
  return (
    <FormDialog
      form={form}
      width="large"
      title={isNew ? `Add ${part.names.one} to ${definition.name}` : `Edit ${part.nameOf(row)}`}
      verb={isNew ? "Add" : "Save"}
      onSave={(values) => saveRow(props, values.row)}
      onClose={onClose}
    >
      <div className="whole">
        <part.Fields
          row={form.values.row}
          onChange={(edited) => form.set("row", edited)}
          owner={definition}
        />
        <FormHelperText error role="alert">
          {form.errors.get("row")}
        </FormHelperText>
      </div>
    </FormDialog>
  );
}

const listPath = <Row,>({ part, definition }: PartListProps<Row>): string =>
  `${pathOf(definition)}/${part.path}`;

const report = <Row,>(part: Part<Row>, verb: string, row: Row): void =>
  notify("success", `Successfully ${verb} ${part.names.one} ${part.nameOf(row)}`);

async function saveRow<Row extends Entry>(props: PartListProps<Row>, row: Row): Promise<boolean> {
  const { part } = props;
  const path = listPath(props);
  const data = part.body(row);
  const expected = expectJson((body) => (readText(body.id) ? part.read(body) : null));
  const sameName = (found: Row) => (part.nameOf(found) === part.nameOf(row) ? found : null);
  const lookup = {
    path: `${path}?page=1&items-per-page=1000`,
    read: (found: unknown) => sameName(part.read(found)),
  };
  const result = await (row.id === ""
    ? createOnce({ path, data, expected, lookup })
    : sendChange("put", `${path}/${encodeURIComponent(row.id)}`, data, expected));
  if (result.ok) report(part, row.id === "" ? "added" : "updated", result.data);
  return result.ok;
}

async function deleteRow<Row extends Entry>(props: PartListProps<Row>, row: Row): Promise<boolean> {
  const deleted = await sendRemoval(`${listPath(props)}/${encodeURIComponent(row.id)}`);
  if (deleted) report(props.part, "deleted", row);
  return deleted;
}
