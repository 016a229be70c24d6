import { OutlinedInput, Switch, Tooltip } from "@mui/material";
import { useState } from "react";
import { typedNumber } from "#base/number";
import { useAppContext } from "#shell/context";
import { togglePanel } from "./drawer-store.ts";
import { changeSettings, type DrawerSettings } from "./remembered.ts";
import { SettingRow, SidePanelFrame } from "./side-panel.tsx";

type NamesOf<T> = {
  [Name in keyof DrawerSettings]: DrawerSettings[Name] extends T ? Name : never;
}[keyof DrawerSettings];

const numbers: { name: NamesOf<number>; label: string; unit: string; hint: string }[] = [
  {
    name: "limitNr",
    label: "Limit",
    unit: "calls",
    hint: "The newest calls that are kept, beside the pinned ones; 0 keeps all",
  },
  { name: "pause", label: "Pause", unit: "ms", hint: "Every call waits this long before it starts" },
];

const switches: { name: NamesOf<boolean>; label: string; hint: string }[] = [
  { name: "saveOutput", label: "Save output", hint: "Keeps the answers of calls that succeed" },
  { name: "onlyActionAPI", label: "Only action calls", hint: "Leaves out background reads that succeed" },
  { name: "jsonSimple", label: "Simple JSON", hint: "Shows JSON as plain text in place of a tree" },
  { name: "showBorder", label: "Show border", hint: "Outlines every control whose request is running" },
];

/** How calls are recorded and shown. */
export function SettingsPanel() {
  const appCtx = useAppContext();
  return (
    <SidePanelFrame title="Settings" onClose={() => togglePanel("settings")}>
      {numbers.map(({ name, label, unit, hint }) => (
        <Tooltip key={name} title={hint} placement="left" describeChild>
          <SettingRow>
            {label}
            <NumberField
              value={appCtx[name]}
              unit={unit}
              onChange={(value) => changeSettings({ [name]: value })}
            />
          </SettingRow>
        </Tooltip>
      ))}
      {switches.map(({ name, label, hint }) => (
        <Tooltip key={name} title={hint} placement="left" describeChild>
          <SettingRow>
            {label}
            <Switch checked={appCtx[name]} onChange={(_, on) => changeSettings({ [name]: on })} />
          </SettingRow>
        </Tooltip>
      ))}
    </SidePanelFrame>
  );
}

interface NumberFieldProps {
  value: number;
  unit: string;
  onChange(value: number): void;
}

/** A whole number that is committed on blur: a half-typed limit would drop calls. */
function NumberField({ value, unit, onChange }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <OutlinedInput
      sx={{ width: 104 }}
      value={typed ?? value}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={() => {
        const number = typedNumber(typed ?? "") ?? -1;
        if (Number.isInteger(number) && number >= 0) onChange(number);
        setTyped(null);
      }}
      onKeyDown={(event) => event.key === "Enter" && (event.target as HTMLElement).blur()}
      endAdornment={unit}
      inputProps={{ inputMode: "numeric" }}
    />
  );
}
