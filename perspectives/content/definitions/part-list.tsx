/*
 * Lists the rows of one part of a definition and lets the user add, edit and delete them. Whatever
 * differs between the kinds of part, such as path, columns, fields and request body, comes from
 * the `Part` object, so the code here names no kind. A dialog checks the edited row against its
 * siblings and passes it to `saveRow` or `deleteRow`, whose boolean decides whether it closes. The
 * list shows the rows of the definition it was given, so a stored change appears once a changed
 * definition arrives as a prop.
 */
import { FormHelperText } from "@mui/material";
import { ListBulletsIcon } from "@phosphor-icons/react";
import { useEffect, useRef } from "react";
import { type JsonRecord, readText } from "#base/json";
import { mapResult, success } from "#base/result";
import {
  changeContent,
  contentChanged,
  createContent,
  loadCollection,
  removeContent,
} from "#content/objects";
import { notify } from "#shell/context";
import { type Expected, expectJson } from "#shell/net";
import {
  addAction,
  DeletionDialog,
  deleteAction,
  editAction,
  FormDialog,
  type ListAction,
  PanelList,
  saveChanges,
  useForm,
  useList,
} from "#shell/widgets";
import { type Definition, pathOf, readStoredDefinition } from "./definition.ts";
import { type Part, problemOf } from "./parts.ts";

/**
 * An empty id marks a row that isn't stored yet. `PartDialog` takes its wording from this, and
 * `saveRow` chooses between adding and changing by it.
 */
interface Entry {
  id: string;
}

interface PartListProps<Row> {
  part: Part<Row>;
  definition: Definition;
}

/** The attributes, required traits or indexes of a stored definition. Each change is stored at once. */
export function PartList<Row extends Entry>(props: PartListProps<Row>) {
  const { part, definition } = props;
  const rows = part.rowsOf(definition);
  // The ref lets the load function answer with the current rows, whichever render it was created
  // in.
  const shown = useRef(rows);
  const list = useList<Row>({ load: async () => success({ rows: shown.current }) });
  // The ref has to be set before the reload, which would otherwise answer with the previous rows.
  // The effect depends on the identity of the array, so `rowsOf` should return the definition's
  // own array and not a fresh copy for each render.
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
        onDelete={(dialog) => dialog.closeIf(deleteRow(props, row))}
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
  const { part, definition, row, onClose } = props;
  // The row itself is left out by its id, so saving it under its old name is no duplicate.
  // Renaming "a" to "b" while another row is called "b" is refused.
  const others = part.rowsOf(definition).filter(({ id }) => id !== row.id);
  // The whole row is one form value, so it has one error text, which stands below the fields.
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
      onSave={(values, dialog) => dialog.closeIf(saveRow(props, row, values.row, dialog.signal))}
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

/**
 * For the attributes this is the definition's path followed by "/attributes". A single row has its
 * encoded id appended.
 */
const listPath = <Row,>({ part, definition }: PartListProps<Row>): string =>
  `${pathOf(definition)}/${part.path}`;

const report = <Row,>(part: Part<Row>, verb: string, row: Row): void =>
  notify("success", `Successfully ${verb} ${part.names.one} ${part.nameOf(row)}`);

/** Members such as "display_name" as the fields call them. */
const labelsOf = (body: JsonRecord) =>
  Object.fromEntries(
    Object.keys(body).map((name) => [
      name,
      { label: name.charAt(0).toUpperCase() + name.slice(1).replaceAll("_", " ") },
    ]),
  );

/** Adds the edited row, or stores what differs from what the user `began` with. */
async function saveRow<Row extends Entry>(
  props: PartListProps<Row>,
  began: Row,
  edited: Row,
  signal: AbortSignal,
): Promise<boolean> {
  const { part, definition } = props;
  const path = listPath(props);
  // The service may confirm with the id or the status 204 alone.
  const withId = expectJson((body) =>
    readText(body.id) ? part.read({ ...part.body(edited), ...body }) : null,
  );
  // A 204 has no body, so the edited row stands for the stored one. Any other answer must carry an
  // id and is laid over the edited body: with { name: "a" } sent and { id: "7" } answered, the row
  // is read from both members. After a 204 an added row still has its empty id, which does no harm
  // as only its name is used afterwards.
  const expected: Expected<Row> = {
    read: (answer) => (answer.status === 204 ? edited : withId.read(answer)),
  };
  if (began.id === "") {
    // A new row has no id to look for, so it is recognised by its name, the same one that
    // `problemOf` keeps unique among the rows.
    const sameName = (found: Row) => (part.nameOf(found) === part.nameOf(edited) ? found : null);
    const added = await createContent({
      path,
      data: part.body(edited),
      expected,
      lookup: {
        load: loadCollection(`${path}?page=1&items-per-page=1000`),
        madeAt: null,
        madeBy: null,
        // The found row already holds all its members, so it is only brought into the form of
        // `data`, without another request.
        whole: async (found) => success(part.body(part.read(found))),
        read: (found) => sameName(part.read(found)),
      },
    });
    if (added.ok) report(part, "added", added.data);
    return added.ok;
  }
  // The original, the edited and the latest row are all passed in the form of `part.body`, so that
  // like is compared with like.
  return saveChanges({
    name: part.nameOf(began),
    original: part.body(began),
    edited: part.body(edited),
    fields: labelsOf(part.body(edited)),
    // Rows are read as part of their definition, so this loads the definition again and picks the
    // row by id, which still fits if its name has changed. The result is null if the row is gone.
    async read() {
      const latest = await readStoredDefinition(definition);
      return mapResult(latest, (stored) => {
        const row = stored && part.rowsOf(stored).find(({ id }) => id === began.id);
        return row ? part.body(row) : null;
      });
    },
    async write(data) {
      const changed = await changeContent("put", `${path}/${encodeURIComponent(began.id)}`, data, expected);
      if (changed.ok) report(part, "updated", changed.data);
      return changed.ok;
    },
    signal,
    onStale: contentChanged,
  });
}

async function deleteRow<Row extends Entry>(props: PartListProps<Row>, row: Row): Promise<boolean> {
  // Encoding keeps the id a single path segment: "a/b" becomes "a%2Fb".
  const deleted = await removeContent(`${listPath(props)}/${encodeURIComponent(row.id)}`);
  if (deleted) report(props.part, "deleted", row);
  return deleted;
}
