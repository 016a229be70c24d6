/*
 * Edits the name, state and order of a perspective's tabs. Nothing is kept here: each edit builds
 * a new list and gives it to onChange, and the parent passes it back as tabs. The three states on
 * screen are a view of two flags, so stateOf turns flags into a state and changesFor turns a state
 * back into flags. A tab's name is its fixed key, while display is the text that can be edited.
 */
import { FormHelperText, OutlinedInput, styled, ToggleButton, ToggleButtonGroup } from "@mui/material";
import { useId } from "react";
import { isSameJson } from "#base/json";
import type { PerspectiveTab } from "#shell/config";
import { MoveButtons } from "./move-buttons.tsx";

const Table = styled("table")(({ theme }) => ({
  borderCollapse: "collapse",
  margin: "0 0 16px -8px",
  "& th": {
    ...theme.typography.caption,
    textAlign: "left",
    color: theme.vars.palette.soft,
    padding: "0 8px 4px",
  },
  "& td": { padding: "2px 8px" },
  "& [data-edited=true] td": { background: theme.vars.palette.carriedSoft },
  "& .MuiToggleButtonGroup-root": { width: 210, background: theme.vars.palette.surface },
  "& td:first-of-type": { width: 200 },
}));

/**
 * The order is that of the buttons. The first item of each pair has to match what stateOf returns,
 * or no button appears pressed.
 */
const states = [
  ["shown", "Shown"],
  ["off", "Disabled"],
  ["hidden", "Hidden"],
] as const;

const stateOf = ({ visible, enabled }: PerspectiveTab) => {
  // Being invisible outranks the other flag: a tab with visible false and enabled true counts as
  // hidden.
  if (!visible) return "hidden";
  return enabled ? "shown" : "off";
};

/**
 * Hidden has no entry, because hiding sets only visible to false and leaves enabled as it was.
 * Shown and off set both flags, so either brings a hidden tab back.
 */
const changesFor = { shown: { visible: true, enabled: true }, off: { visible: true, enabled: false } };

/**
 * A name of blanks alone counts as missing. The error appears, but the change still reaches the
 * parent.
 */
const isUnnamed = ({ display }: PerspectiveTab): boolean => display.trim() === "";

interface TabTableProps {
  tabs: PerspectiveTab[];
  /** As they were before the developer changed them. */
  original: PerspectiveTab[];
  onChange(tabs: PerspectiveTab[]): void;
}

/** The tabs of a perspective, in their order. */
export function TabTable({ tabs, original, onChange }: TabTableProps) {
  const id = useId();
  // Copies the one tab and keeps the others as they are. A click on the state that is already
  // pressed gives null, which the handler drops before it gets here, so a tab can't end up without
  // a state.
  const change = (position: number, changes: Partial<PerspectiveTab>) =>
    onChange(tabs.map((tab, index) => (index === position ? { ...tab, ...changes } : tab)));
  // A row is marked as edited when no original tab equals it, wherever that stood. A tab that only
  // moved therefore stays unmarked, and a tab that the original lacks is marked.
  return (
    <Table>
      <thead>
        <tr>
          <th>Name</th>
          <th>Key</th>
          <th>State</th>
          <th>Order</th>
        </tr>
      </thead>
      <tbody>
        {tabs.map((tab, position) => (
          <tr key={tab.name} data-edited={original.every((former) => !isSameJson(former, tab))}>
            <td>
              <OutlinedInput
                fullWidth
                error={isUnnamed(tab)}
                value={tab.display}
                slotProps={{
                  input: {
                    "aria-label": `Name of ${tab.name}`,
                    "aria-describedby": isUnnamed(tab) ? `${id}${tab.name}` : undefined,
                  },
                }}
                onChange={({ target }) => change(position, { display: target.value })}
              />
              {isUnnamed(tab) && (
                <FormHelperText error role="alert" id={`${id}${tab.name}`}>
                  A tab needs a name.
                </FormHelperText>
              )}
            </td>
            <td>
              <code>{tab.name}</code>
            </td>
            <td>
              <ToggleButtonGroup
                exclusive
                aria-label={`State of ${tab.display}`}
                value={stateOf(tab)}
                onChange={(_event, state: "shown" | "off" | "hidden" | null) =>
                  state && change(position, state === "hidden" ? { visible: false } : changesFor[state])
                }
              >
                {states.map(([state, label]) => (
                  <ToggleButton key={state} value={state}>
                    {label}
                  </ToggleButton>
                ))}
              </ToggleButtonGroup>
            </td>
            <td>
              <MoveButtons name={tab.display} position={position} list={tabs} onMove={onChange} />
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
