import { IconButton, styled, Tooltip, Typography } from "@mui/material";
import { CaretDownIcon, CaretRightIcon, PencilSimpleIcon, PlusIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { dayOf, formatDateTimes, isWholeDay } from "#base/date";
import { JsonViewer } from "#shell/json";
import { tokens } from "#shell/theme";
import type { WorkflowVariable } from "./variable.ts";

/** A pasted list of hundreds of lines scrolls, so that the variables below it stay in reach. */
export const longValue = { "@media screen": { maxHeight: 200, overflow: "auto" } };

const Table = styled("table")(({ theme }) => ({
  width: "100%",
  tableLayout: "fixed",
  borderCollapse: "collapse",
  "& td": { padding: "3px 8px 3px 0", verticalAlign: "top", overflowWrap: "anywhere", userSelect: "text" },
  "& td:first-of-type": { width: "43%", paddingLeft: 16 },
  "& td:nth-of-type(2)": { width: 64, color: theme.vars.palette.soft },
  "& td:nth-of-type(3)": { paddingRight: 0, whiteSpace: "pre-wrap" },
  "& td:last-of-type": { position: "relative" },
  "& .value": longValue,
  // In the line, it would let a long name begin below it.
  "& .unfold": { float: "left", width: 16, height: 20, marginLeft: -16 },
  "& .tool": {
    width: 20,
    height: 20,
    position: "absolute",
    top: 3,
    right: 0,
    background: theme.vars.palette.surface,
    ...tokens.hiddenFromAfar,
  },
  // Where the button always shows, it doesn't cover the value.
  "& td:has(.tool)": { "@media (any-pointer: coarse)": { paddingRight: 24 } },
  "& tr:hover .tool, & .tool:focus-visible": { opacity: 1 },
  "& .more > td": { padding: 0 },
  "& .more > td > div": {
    margin: "2px 0 6px",
    padding: 8,
    overflow: "auto",
    borderRadius: tokens.radius.panel,
    boxShadow: tokens.shadow.row,
  },
}));

interface VariableTableProps {
  variables: readonly WorkflowVariable[];
  /** Offers to change each of them. */
  onEdit?(variable: WorkflowVariable): void;
  /** Offers to use each of them elsewhere. */
  onUse?(variable: WorkflowVariable): void;
}

/** Variables with their types and values. */
export function VariableTable({ variables, ...tools }: VariableTableProps) {
  if (variables.length === 0) return <Typography sx={{ color: "faint", pl: 4 }}>No variables</Typography>;
  return (
    <Table aria-label="Variables">
      <tbody>
        {variables.map((variable) => (
          <VariableRow key={variable.name} row={variable} {...tools} />
        ))}
      </tbody>
    </Table>
  );
}

interface VariableRowProps extends Omit<VariableTableProps, "variables"> {
  row: WorkflowVariable;
}

/** One variable; a JSON value unfolds below. */
function VariableRow({ row, onEdit, onUse }: VariableRowProps) {
  const [open, setOpen] = useState(false);
  const { name, type, value } = row;
  const isJson = type === "json" && !row.encryption;
  const FoldIcon = open ? CaretDownIcon : CaretRightIcon;
  const [label, run, ToolIcon] = onUse
    ? [`Use ${name}`, onUse, PlusIcon]
    : [`Change ${name}`, onEdit, PencilSimpleIcon];
  return (
    <>
      <tr>
        <td className="code">
          {isJson && (
            <IconButton
              className="unfold"
              aria-label="expand row"
              aria-expanded={open}
              onClick={() => setOpen(!open)}
            >
              <FoldIcon size={12} />
            </IconButton>
          )}
          {name}
        </td>
        <td>{type}</td>
        <td>
          <div className="value">{valueText(row)}</div>
          {run && (
            <Tooltip title={label}>
              <IconButton className="tool" aria-label={label} onClick={() => run(row)}>
                <ToolIcon size={14} />
              </IconButton>
            </Tooltip>
          )}
        </td>
      </tr>
      {isJson && open && (
        <tr className="more">
          <td colSpan={3}>
            <div>
              <JsonViewer jsonValue={value} />
            </div>
          </td>
        </tr>
      )}
    </>
  );
}

/** A value in one line. Those that are stored encrypted are for the process alone. */
export function valueText({ type, value, encryption }: WorkflowVariable): string {
  if (encryption) return "Encrypted";
  if (type === "boolean" && value !== null) return value ? "True" : "False";
  if (type === "json") return "JSON...";
  // Forms and people write a day in different ways.
  if (type === "date" && isWholeDay(String(value))) return dayOf(String(value));
  return type === "datetime" ? formatDateTimes(value, false) : String(value ?? "");
}
