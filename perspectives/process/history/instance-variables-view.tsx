import { Checkbox, IconButton, styled, TableSortLabel, Tooltip } from "@mui/material";
import { ArrowClockwiseIcon, PencilSimpleIcon, TrashIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { longValue, valueText, type WorkflowVariable } from "#content/variables";
import { deleteVariable, type ServiceFamily } from "#perspectives/process/services";
import { saveVariable, VariableEditor } from "#perspectives/process/variables";
import { notify } from "#shell/context";
import { JsonViewer } from "#shell/json";
import { tokens } from "#shell/theme";
import { Choice, DeletionDialog, openDialog, type RunningDialog, typesOfService } from "#shell/widgets";

const Table = styled("table")(({ theme }) => ({
  width: "100%",
  borderCollapse: "collapse",
  "& th, & td": {
    padding: "4px 8px 4px 0",
    textAlign: "left",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& th": { position: "relative", fontWeight: 500, whiteSpace: "nowrap", color: theme.vars.palette.soft },
  "& th:first-of-type": { width: 1 },
  "& td": { verticalAlign: "top", userSelect: "text" },
  "& td:last-of-type": { width: "45%", overflowWrap: "anywhere" },
  "& td:first-of-type": { whiteSpace: "nowrap" },
  "& td:first-of-type > *": { margin: "-4px 0" },
  "& .MuiCheckbox-root": { padding: 4 },
  "& .text": { whiteSpace: "pre-wrap", ...longValue },
  // A long value is cut there, and doesn't widen the table.
  "& details": { width: 0, minWidth: "100%" },
  "& summary": { cursor: "pointer" },
  "& .order": tokens.spoken,
}));

const columns = [
  { id: "name", label: "Name" },
  { id: "type", label: "Type" },
  { id: "encryption", label: "Encrypted" },
  { id: "value", label: "Value" },
] as const;

type ColumnId = (typeof columns)[number]["id"];

const typeChoices = ["", ...typesOfService("workflow")].map((type) => ({
  val: type,
  label: type || "All types",
}));

interface InstanceVariablesViewProps {
  family: ServiceFamily;
  instanceId: string;
  variables: readonly WorkflowVariable[];
  /** The instance still runs. */
  editable: boolean;
  onRefresh(): unknown;
}

/** The variables of an instance as a table. While it runs they can be changed, and those of a process deleted. */
export function InstanceVariablesView({
  family,
  instanceId,
  variables,
  editable,
  onRefresh,
}: InstanceVariablesViewProps) {
  const [sort, setSort] = useState<Sorting>({ orderBy: "name", order: "asc" });
  const [type, setType] = useState("");
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const textOf = (variable: WorkflowVariable) =>
    sort.orderBy === "value" && variable.encryption ? "" : String(variable[sort.orderBy]);
  const rows = variables
    .filter((variable) => type === "" || variable.type === type)
    .toSorted((a, b) => textOf(a).localeCompare(textOf(b), undefined, { numeric: true }));
  if (sort.order === "desc") rows.reverse();
  const names = rows.map(({ name }) => name);
  const selected = names.filter((name) => ticked.includes(name));

  const edit = (variable: WorkflowVariable) =>
    openDialog((onClose) => (
      <InstanceVariableValueEditor {...{ family, instanceId, variable, onClose }} doneSaving={onRefresh} />
    ));
  const askToDelete = () =>
    openDialog((onClose) => (
      <DeleteVariablesDialog {...{ family, instanceId, onClose }} names={selected} onDeleted={onRefresh} />
    ));

  return (
    <>
      <div style={{ width: 140 }}>
        <Choice dense aria-label="Type" value={type} choices={typeChoices} onChange={setType} />
      </div>
      <Table aria-label="Variables">
        <VariablesTableHead
          {...sort}
          wfService={family.wfService}
          numSelected={selected.length}
          rowCount={editable ? rows.length : 0}
          onSelectAllClick={(all) => setTicked(all ? names : [])}
          onRequestSort={(orderBy) =>
            setSort({ orderBy, order: sort.orderBy === orderBy && sort.order === "asc" ? "desc" : "asc" })
          }
          onDeleteVars={askToDelete}
          onRefreshRows={onRefresh}
        />
        <tbody>
          {rows.map((variable) => {
            const { name } = variable;
            return (
              <tr key={name}>
                <td>
                  {editable && (
                    <>
                      <Checkbox
                        size="small"
                        checked={selected.includes(name)}
                        slotProps={{ input: { "aria-label": `Select ${name}` } }}
                        onChange={(_, on) =>
                          setTicked(on ? [...selected, name] : selected.filter((other) => other !== name))
                        }
                      />
                      <Tooltip title={`Change ${name}`}>
                        <IconButton aria-label={`Change ${name}`} onClick={() => edit(variable)}>
                          <PencilSimpleIcon size={14} />
                        </IconButton>
                      </Tooltip>
                    </>
                  )}
                </td>
                <td className="code">{name}</td>
                <td>{variable.type}</td>
                <td>{variable.encryption ? "True" : "False"}</td>
                <td>
                  <Value variable={variable} />
                </td>
              </tr>
            );
          })}
        </tbody>
      </Table>
    </>
  );
}

function Value({ variable }: { variable: WorkflowVariable }) {
  const [isOpen, setOpen] = useState(false);
  const { type, value, encryption } = variable;
  if (type !== "json" || encryption) return <div className="text">{valueText(variable)}</div>;
  return (
    <details onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>{valueText(variable)}</summary>
      {isOpen && <JsonViewer jsonValue={value} />}
    </details>
  );
}

interface Sorting {
  orderBy: ColumnId;
  order: "asc" | "desc";
}

interface VariablesTableHeadProps extends Sorting, Pick<ServiceFamily, "wfService"> {
  numSelected: number;
  /** Rows that can be selected. */
  rowCount: number;
  onSelectAllClick(checked: boolean): void;
  onRequestSort(column: ColumnId): void;
  onDeleteVars(): void;
  onRefreshRows(): void;
}

function VariablesTableHead({
  order,
  orderBy,
  numSelected,
  rowCount,
  wfService,
  ...on
}: VariablesTableHeadProps) {
  return (
    <thead>
      <tr>
        <th>
          <Checkbox
            size="small"
            disabled={rowCount === 0}
            checked={rowCount > 0 && numSelected === rowCount}
            indeterminate={numSelected > 0 && numSelected < rowCount}
            slotProps={{ input: { "aria-label": "select all variables" } }}
            onChange={(_, checked) => on.onSelectAllClick(checked)}
          />
          {wfService === "process" && (
            <IconButton title="Delete" disabled={numSelected === 0} onClick={on.onDeleteVars}>
              <TrashIcon size={16} />
            </IconButton>
          )}
          <IconButton title="Refresh" onClick={on.onRefreshRows}>
            <ArrowClockwiseIcon size={16} />
          </IconButton>
        </th>
        {columns.map(({ id, label }) => (
          <th key={id}>
            <TableSortLabel
              active={id === orderBy}
              direction={id === orderBy ? order : "asc"}
              onClick={() => on.onRequestSort(id)}
            >
              {label}
              {id === orderBy && (
                <span className="order">sorted {order === "desc" ? "descending" : "ascending"}</span>
              )}
            </TableSortLabel>
          </th>
        ))}
      </tr>
    </thead>
  );
}

interface ValueEditorProps extends Pick<InstanceVariablesViewProps, "family" | "instanceId"> {
  variable: WorkflowVariable;
  doneSaving(): unknown;
  onClose(): void;
}

function InstanceVariableValueEditor({ family, instanceId, doneSaving, ...editor }: ValueEditorProps) {
  const save = async (changed: WorkflowVariable, { signal, closeIf }: RunningDialog) => {
    const opened = editor.variable;
    const isDone = await saveVariable({ family, instanceId, opened, changed, signal, onStale: () => {} });
    await doneSaving();
    return closeIf(isDone);
  };
  return <VariableEditor {...editor} onSave={save} />;
}

interface DeleteVariablesDialogProps extends Pick<InstanceVariablesViewProps, "family" | "instanceId"> {
  names: readonly string[];
  /** Called after every attempt, since some may have been deleted. */
  onDeleted(): unknown;
  onClose(): void;
}

function DeleteVariablesDialog({
  family,
  instanceId,
  names,
  onDeleted,
  onClose,
}: DeleteVariablesDialogProps) {
  const [left, setLeft] = useState(names);
  const remove = async ({ signal, stay, close }: RunningDialog) => {
    const kept: string[] = [];
    for (const name of left)
      if (signal.aborted || !(await deleteVariable(family, instanceId, name))) kept.push(name);
    await onDeleted();
    if (kept.length === 0) return close();
    if (signal.aborted && kept.length < left.length)
      notify(
        "success",
        `Deleted ${left.filter((name) => !kept.includes(name)).join(", ")} before you canceled.`,
      );
    return stay(() => setLeft(kept));
  };
  return (
    <DeletionDialog title="Delete variables" onDelete={remove} onClose={onClose}>
      <p>Are you sure you want to delete: {left.join(", ")}?</p>
    </DeletionDialog>
  );
}
