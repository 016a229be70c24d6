/*
 * Shows one filter of the search as editable fields. The filter is first matched to a column of
 * the searched type; with a column, the fields offer what its data type allows, and without one
 * the condition appears as plain text that cannot be edited. Nothing is kept in state here: an
 * edit builds a whole new filter and hands it to onChange, and the caller puts it in place of the
 * old one.
 */
import { FormHelperText, ToggleButton, Tooltip } from "@mui/material";
import { WarningCircleIcon } from "@phosphor-icons/react";
import { Choice, dataTypeOf, operatorLabel } from "#shell/widgets";
import { AttributePicker } from "./attribute-picker.tsx";
import {
  buildFilter,
  type Condition,
  functionOf,
  newFilter,
  operatorsOf,
  type SearchColumn,
  type SearchFilter,
  valueProblem,
} from "./query/index.ts";
import { findColumn, useSearchAttributes } from "./search-attributes.ts";
import { useShownSearch } from "./search-store.ts";
import { ValueField } from "./value-field.tsx";

const meaning: Record<string, string> = {
  all: "Ignores upper and lower case",
  lower: "Finds words, in upper and lower case",
};

interface ConditionFieldsProps {
  filter: SearchFilter;
  onChange(filter: SearchFilter): void;
  /** Focuses the value field, also after another attribute is chosen. */
  autoFocus: boolean;
}

/** One condition: attribute, operator and value. */
export function ConditionFields({ filter, ...field }: ConditionFieldsProps) {
  const search = useShownSearch();
  const { columns, traits } = useSearchAttributes();
  const column = findColumn(columns, search, filter);
  if (column) {
    return <Fields column={column} filter={filter} ftSearch={search.ftSearch} {...field} />;
  }
  // The warning needs loaded columns, since an empty list says nothing about what the type has. It
  // is also held back while traits has an entry for the filter's trait.
  const isKnown = columns.length > 0 && !traits.some(({ trait }) => trait === filter.selTrait);
  return (
    <span className="unknown">
      <span className="code">
        {filter.attributeName} {filter.operator} {filter.value}
      </span>
      {isKnown && (
        <span className="warning">
          <WarningCircleIcon size={14} /> {search.type} has no such attribute
        </span>
      )}
    </span>
  );
}

interface FieldsProps extends ConditionFieldsProps {
  column: SearchColumn;
  ftSearch: boolean;
}

/**
 * Choosing another attribute starts afresh with newFilter, while the other fields go through
 * change and keep the rest of the condition. ValueField is keyed by the column id, so a new
 * attribute mounts a new field that can take the focus again.
 */
function Fields({ column, filter, ftSearch, onChange, autoFocus }: FieldsProps) {
  const { operator, value, fieldFunction } = filter;
  // The changes are spread last and so win over the present values: change({ operator: next })
  // keeps value and fieldFunction.
  const change = (changes: Partial<Condition>) =>
    onChange(buildFilter(column, { operator, value, fieldFunction, ...changes }));
  // With "" there is no function to switch, and a note takes the place of the toggle. A problem
  // also replaces the toggle, even when a function is offered.
  const offered = functionOf(column, ftSearch);
  // The search index names a trait's attributes by their instance, which such a condition leaves open.
  const isUnknown = ftSearch && column.trait !== "" && column.traitInstance === "";
  // The trait message comes before any problem with the value; undefined means that there is
  // nothing to report.
  const problem = isUnknown ? "Switch off Full text to search this trait." : valueProblem(column, value);
  const { control, withTime } = dataTypeOf(column.type);
  const usual = operatorsOf(column);
  // A filter can carry an operator that is not usual for its column. It is then put first, so that
  // Choice has an entry for its value: c with the usual a and b gives c, a, b.
  const operators = usual.includes(operator) ? usual : [operator, ...usual];
  return (
    <>
      <div className="attribute">
        <AttributePicker
          aria-label="Attribute"
          value={column}
          offers={(one) => one.filter}
          onPick={(next) => onChange(newFilter(next, ftSearch))}
        />
      </div>
      <div className="operator">
        <Choice
          aria-label="Operator"
          dense
          value={operator}
          choices={operators.map((val) => ({
            val,
            label: operatorLabel({ date: control === "date" }, val),
          }))}
          onChange={(next) => change({ operator: next })}
        />
      </div>
      <div className="value">
        <ValueField
          key={column.id}
          column={column}
          value={value}
          autoFocus={autoFocus}
          onChange={(next) => change({ value: next })}
        />
      </div>
      {offered === "" || problem !== undefined ? (
        <FormHelperText className="note" error={problem !== undefined} role={problem && "alert"}>
          {problem ?? (column.repeating ? "Whole values only" : withTime && "Days in UTC")}
        </FormHelperText>
      ) : (
        <Tooltip title={meaning[offered]}>
          <ToggleButton
            className="function code"
            value={offered}
            selected={fieldFunction !== ""}
            aria-label={`Compare ${offered}(${column.label})`}
            onChange={() => change({ fieldFunction: fieldFunction ? "" : offered })}
          >
            {offered}()
          </ToggleButton>
        </Tooltip>
      )}
    </>
  );
}
