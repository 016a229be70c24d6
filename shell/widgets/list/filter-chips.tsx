import { Chip, styled } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import { Fragment } from "react";
import { tokens } from "#shell/theme";
import { conditionsOf, operatorLabel, valueLabel, withConditions } from "./filter-condition.ts";
import type { FilterRow, HeadCell } from "./head-cell.ts";

const Chips = styled("div")(({ theme }) => ({
  display: "flex",
  flexWrap: "wrap",
  gap: 8,
  flex: "none",
  alignItems: "flex-start",
  minHeight: tokens.height.chips,
  padding: "0 12px 8px",
  "& .MuiChip-root": {
    ...theme.typography.caption,
    height: tokens.height.chip,
    maxWidth: 420,
    borderRadius: tokens.radius.chip,
    background: theme.vars.palette.hereSoft,
    color: theme.vars.palette.ink,
  },
  "& .MuiChip-label": { padding: "0 4px 0 8px" },
  "& .MuiChip-root .MuiChip-deleteIcon": { color: theme.vars.palette.soft, margin: "0 6px 0 0" },
  "& b": { fontWeight: 500 },
  "& i": { fontStyle: "normal", color: theme.vars.palette.soft, margin: "0 2px" },
}));

interface FilterChipsProps<Row> {
  headCells: readonly HeadCell<Row>[];
  filters: readonly FilterRow[];
  onOpen(cell: HeadCell<Row>, chip: HTMLElement): void;
  onChange(filters: FilterRow[]): void;
}

/** The active filters, one chip a column. */
export function FilterChips<Row>({ headCells, filters, onOpen, onChange }: FilterChipsProps<Row>) {
  const filtered = headCells
    .map((cell) => ({ cell, conditions: conditionsOf(cell, filters) }))
    .filter(({ conditions }) => conditions.length > 0);
  if (filtered.length === 0) return null;
  return (
    <Chips>
      {filtered.map(({ cell, conditions }) => (
        <Chip
          key={`${cell.id} ${cell.jsonPrefix}`}
          onClick={(event) => onOpen(cell, event.currentTarget)}
          onDelete={() =>
            onChange(
              withConditions(
                filters,
                cell,
                conditions.map((one) => ({ ...one, operator: "" })),
              ),
            )
          }
          deleteIcon={<XIcon size={14} aria-label={`Remove the filter on ${cell.label}`} />}
          label={
            <>
              <b>{cell.label}</b>{" "}
              {conditions.map((condition, position) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: conditions have no other identity.
                <Fragment key={position}>
                  <i>
                    {position > 0 && ` ${condition.join} `}
                    {operatorLabel(cell, condition.operator)}{" "}
                  </i>
                  {valueLabel(cell, condition.value)}
                </Fragment>
              ))}
            </>
          }
        />
      ))}
    </Chips>
  );
}
