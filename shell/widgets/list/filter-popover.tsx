/*
 * Edits the filter of one column in a popover. The conditions are read out of the list's filter
 * rows into local state, and edits to operators, values, joins and functions touch that state
 * alone. Apply and Clear both merge the conditions back into the full set of rows, hand it to the
 * caller and then close. Closing in another way only calls `onClose`, so the rows stay as they
 * were. The input for a value follows from the column's flags, and a value travels as a string
 * whatever the input is.
 */
import {
  Button,
  Checkbox,
  FormControlLabel,
  FormHelperText,
  Popover,
  styled,
  ToggleButton,
  ToggleButtonGroup,
} from "@mui/material";
import { PlusIcon } from "@phosphor-icons/react";
import { type FormEvent, useState } from "react";
import { tokens } from "#shell/theme";
import { Choice } from "../form/choice.tsx";
import { DateField } from "../form/date-field.tsx";
import { NumberInput } from "../form/number-input.tsx";
import { TextInput } from "../form/text-input.tsx";
import {
  comparedValue,
  conditionsOf,
  type FilterCondition,
  newCondition,
  offeredOperators,
  operatorLabel,
  valueProblem,
  withConditions,
} from "./filter-condition.ts";
import type { FilterRow, HeadCell } from "./head-cell.ts";

/**
 * The value may grow but not shrink below 130 px. Join, operator and two gaps take 84 + 8 + 110 +
 * 8 = 210 px of a line, so the value wraps once less than 130 px is left beside them.
 */
const Form = styled("form")({
  display: "flex",
  flexDirection: "column",
  gap: 8,
  width: 444,
  maxWidth: "100%",
  padding: 12,
  // On a phone, the value has a line of its own.
  "& .condition": { display: "flex", flexWrap: "wrap", alignItems: "center", gap: 8 },
  "& .join": { width: 84, flex: "none", overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& .operator": { width: 110, flex: "none" },
  "& .value": { flex: "1 0 130px" },
  "& .foot": { display: "flex", gap: 8 },
  "& .foot .clear": { marginLeft: "auto" },
});

const booleanChoices = [
  { val: "true", label: "True" },
  { val: "false", label: "False" },
];

interface ValueFieldProps {
  /**
   * Leaves out `renderItem`, the one member whose type depends on the row, so that the column of a
   * list with any row type fits.
   */
  cell: Omit<HeadCell, "renderItem">;
  value: string;
  onChange(value: string): void;
}

/**
 * The first match wins: ticked choices, a single choice, a date, a number, then free text. A
 * boolean column takes True and False even if it also has `filterValues`, and a column marked
 * "checkBox" without any choices falls through to the plain inputs.
 */
function ValueField({ cell, value, onChange }: ValueFieldProps) {
  const choices = cell.boolean ? booleanChoices : cell.filterValues;
  if (choices && cell.filterType === "checkBox") {
    // Splitting "" gives one empty entry, not none. Without the check, ticking "a" in an empty
    // field would store "|a".
    const ticked = value === "" ? [] : value.split("|");
    return (
      <div className="value">
        {choices.map(({ val, label }) => (
          <FormControlLabel
            key={val}
            label={label}
            control={
              <Checkbox
                checked={ticked.includes(val)}
                onChange={({ target }) => {
                  // Ticks are stored in the order they were made, not in the order of the choices:
                  // with "b" ticked, ticking "a" gives "b|a". Unticking the last one gives ""
                  // again.
                  const next = target.checked ? [...ticked, val] : ticked.filter((one) => one !== val);
                  onChange(next.join("|"));
                }}
              />
            }
          />
        ))}
      </div>
    );
  }
  if (choices) {
    // Only the display falls back to False. The condition keeps "" until the user picks a choice.
    const shown = value || (cell.boolean ? "false" : "");
    return (
      <div className="value">
        <Choice aria-label="Value" value={shown} choices={choices} onChange={onChange} dense autoFocus />
      </div>
    );
  }
  // Shared by the three plain inputs. Only the numeric one is marked as wrong here; the message
  // itself stands once, below all conditions.
  const field = { value, onChange, dense: true, autoFocus: true, "aria-label": "Value" };
  return (
    <div className="value">
      {cell.date ? (
        <DateField {...field} />
      ) : cell.numeric ? (
        <NumberInput {...field} error={valueProblem(cell, value) !== undefined} />
      ) : (
        <TextInput {...field} />
      )}
    </div>
  );
}

interface FilterPopoverProps {
  cell: Omit<HeadCell, "renderItem">;
  /**
   * The rows of all columns, not just of this one. They are needed to build the set for `onApply`,
   * which replaces the whole.
   */
  filters: readonly FilterRow[];
  anchor: HTMLElement;
  onApply(filters: FilterRow[]): void;
  onClose(): void;
}

/** The filter of one column: conditions with operator and value, joined by "and" and "or". */
export function FilterPopover({ cell, filters, anchor, onApply, onClose }: FilterPopoverProps) {
  // The initializer runs once, on mounting, so rows that change while the popover is open don't
  // overwrite the edits. A column without a filter starts with one new condition, so that there is
  // a line to fill in.
  const [conditions, setConditions] = useState(() => {
    const present = conditionsOf(cell, filters);
    return present.length > 0 ? present : [newCondition(cell)];
  });
  // Replaces one condition by its position and leaves the others as they are. Working on the state
  // passed to the updater keeps two changes in a row from undoing each other.
  const change = (position: number, changes: Partial<FilterCondition>) =>
    setConditions((present) =>
      present.map((one, place) => (place === position ? { ...one, ...changes } : one)),
    );
  // Clear comes here directly, with every operator set to "", and so works even while a value has
  // a problem. Conditions are blanked and not removed, because a row of a custom search must keep
  // its index for the search to drop it.
  const apply = (next: readonly FilterCondition[]) => {
    onApply(withConditions(filters, cell, next));
    onClose();
  };
  const submit = (event: FormEvent) => {
    // Otherwise the browser would send the form itself and load a page.
    event.preventDefault();
    // The Apply button stays enabled and Enter submits too, so this is what holds back a wrong
    // value. `problem` is declared further down, which works because this runs only after the
    // render has finished.
    if (problem) return;
    // Values are converted only now, so the fields show what was typed for as long as the user
    // edits.
    apply(conditions.map((one) => ({ ...one, value: comparedValue(cell, one) })));
  };
  // The first problem in the order of the conditions, or undefined if there is none. Once it is
  // solved, the next one takes its place in the message.
  const problem = conditions.map(({ value }) => valueProblem(cell, value)).find(Boolean);
  const operators = offeredOperators(cell).map((val) => ({ val, label: operatorLabel(cell, val) }));
  return (
    <Popover
      open
      anchorEl={anchor}
      onClose={onClose}
      anchorOrigin={{ vertical: "bottom", horizontal: "left" }}
      slotProps={{
        paper: {
          role: "dialog",
          "aria-label": `Filter ${cell.label}`,
          sx: { boxShadow: tokens.shadow.dialog, borderRadius: `${tokens.radius.panel}px`, mt: 1 },
        },
      }}
    >
      <Form onSubmit={submit}>
        {conditions.map((condition, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: conditions are only added at the end.
          <div className="condition" key={position}>
            {position === 0 ? (
              <span className="join">{cell.label}</span>
            ) : (
              <ToggleButtonGroup
                className="join"
                exclusive
                aria-label="Joined by"
                value={condition.join}
                onChange={(_, join) => join && change(position, { join })}
              >
                <ToggleButton value="and">and</ToggleButton>
                <ToggleButton value="or">or</ToggleButton>
              </ToggleButtonGroup>
            )}
            <div className="operator">
              <Choice
                aria-label="Operator"
                value={condition.operator}
                choices={operators}
                onChange={(operator) => change(position, { operator })}
                dense
              />
            </div>
            <ValueField
              cell={cell}
              value={condition.value}
              onChange={(value) => change(position, { value })}
            />
            {cell.filterFunc && (
              <ToggleButton
                value={cell.filterFunc}
                className="code"
                sx={{ flex: "none", px: 2 }}
                selected={condition.fieldFunction !== ""}
                aria-label={`Compare ${cell.filterFunc}(${cell.label})`}
                onChange={() =>
                  change(position, { fieldFunction: condition.fieldFunction ? "" : (cell.filterFunc ?? "") })
                }
              >
                {cell.filterFunc}()
              </ToggleButton>
            )}
          </div>
        ))}
        {problem && (
          <FormHelperText error role="alert">
            {problem}
          </FormHelperText>
        )}
        {cell.repeating && <FormHelperText>Whole values only</FormHelperText>}
        {cell.utcDays && <FormHelperText>Days in UTC</FormHelperText>}
        <div className="foot">
          {cell.filterMulti && (
            <Button
              variant="text"
              startIcon={<PlusIcon size={16} />}
              onClick={() => setConditions([...conditions, newCondition(cell)])}
            >
              Add condition
            </Button>
          )}
          <Button
            className="clear"
            onClick={() => apply(conditions.map((one) => ({ ...one, operator: "" })))}
          >
            Clear
          </Button>
          <Button type="submit" variant="contained" color="primary">
            Apply
          </Button>
        </div>
      </Form>
    </Popover>
  );
}
