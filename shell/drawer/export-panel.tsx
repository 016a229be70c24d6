import {
  Box,
  Button,
  FormHelperText,
  MenuItem,
  OutlinedInput,
  Select,
  Switch,
  ToggleButton,
  ToggleButtonGroup,
  Tooltip,
  Typography,
} from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { useMemo, useState } from "react";
import { create } from "zustand";
import { appContext } from "#shell/context";
import { useCallLog } from "#shell/net";
import { tokens } from "#shell/theme";
import { Choice } from "#shell/widgets";
import { isOpaqueBody } from "./draft.ts";
import { togglePanel } from "./drawer-store.ts";
import type { CollectionOptions } from "./exports/collection.ts";
import { type ExportOption, exportApiDrawer, exportForms } from "./exports/export-drawer.ts";
import { type ExportSelection, selectRecordsForExport } from "./exports/selection.ts";
import { SettingRow, SidePanelFrame } from "./side-panel.tsx";

const everything: ExportSelection = { enabled: false, services: [], methods: [] };
const defaultOptions: CollectionOptions = {
  useVariables: true,
  tokenVariable: "access_token",
  withAuthentication: false,
  kind: "pkce",
};

/** Stays for the next export, since each one closes the panel. */
const useTarget = create<{ option: ExportOption; options: CollectionOptions }>(() => ({
  option: "postman",
  options: defaultOptions,
}));
const setOptions = (options: CollectionOptions) => useTarget.setState({ options });

/** Saves the drawer's calls for another tool. */
export function ExportPanel() {
  const records = useCallLog((log) => log.records);
  const { option, options } = useTarget();
  const [selection, setSelection] = useState(everything);
  const { useVariables, tokenVariable, withAuthentication, kind } = options;
  const selected = useMemo(() => selectRecordsForExport(records, selection), [records, selection]);
  const count = selected.length;
  const exportable = useMemo(() => selectRecordsForExport(records, everything), [records]);
  const holdsOwnToken = exportForms[option].isCollection && !(useVariables && withAuthentication);
  const distinct = (values: string[]) => [...new Set(values)].sort();

  const save = () => {
    void exportApiDrawer(option, records, selection, options, appContext());
    togglePanel("export");
  };

  return (
    <SidePanelFrame title="Export" onClose={() => togglePanel("export")}>
      <SettingRow as="div">
        Format
        <Box sx={{ width: 190 }}>
          <Choice
            dense
            aria-label="Format"
            value={option}
            choices={Object.entries(exportForms).map(([val, { label }]) => ({ val, label }))}
            onChange={(value) => useTarget.setState({ option: value as ExportOption })}
          />
        </Box>
      </SettingRow>
      <SettingRow>
        Filter calls
        <Switch
          checked={selection.enabled}
          onChange={(_, enabled) => setSelection({ ...selection, enabled })}
        />
      </SettingRow>
      {selection.enabled && (
        <>
          <Choices
            label="Services"
            choices={distinct(exportable.map(({ service }) => service))}
            chosen={selection.services}
            onChange={(services) => setSelection({ ...selection, services })}
          />
          <Choices
            label="Methods"
            choices={distinct(exportable.map(({ method }) => method))}
            textOf={(method) => method.toUpperCase()}
            chosen={selection.methods}
            onChange={(methods) => setSelection({ ...selection, methods })}
          />
        </>
      )}
      {exportForms[option].isCollection && (
        <>
          <hr />
          <SettingRow>
            Use variables
            <Switch
              checked={useVariables}
              onChange={(_, on) => setOptions({ ...options, useVariables: on })}
            />
          </SettingRow>
          {useVariables && (
            <SettingRow>
              Token variable
              <OutlinedInput
                sx={{ width: 150, fontFamily: tokens.font.code, fontSize: tokens.type.code.size }}
                value={tokenVariable}
                error={tokenVariable === ""}
                // Other tools read a variable's name up to the closing braces.
                onChange={({ target }) =>
                  setOptions({ ...options, tokenVariable: target.value.replace(/[^\w.-]/g, "") })
                }
              />
            </SettingRow>
          )}
          {useVariables && tokenVariable === "" && (
            <FormHelperText error role="alert">
              The token variable needs a name.
            </FormHelperText>
          )}
          <hr />
          <Tooltip title={useVariables ? "" : "Authentication calls need variables"} placement="left">
            <SettingRow>
              Authentication calls
              <Switch
                checked={useVariables && withAuthentication}
                disabled={!useVariables}
                onChange={(_, on) => setOptions({ ...options, withAuthentication: on })}
              />
            </SettingRow>
          </Tooltip>
          {useVariables && withAuthentication && (
            <ToggleButtonGroup
              exclusive
              value={kind}
              aria-label="Kind of authentication"
              onChange={(_, value) => value && setOptions({ ...options, kind: value })}
              sx={{ mt: 1 }}
            >
              <ToggleButton value="password">Password</ToggleButton>
              <ToggleButton value="pkce">PKCE</ToggleButton>
            </ToggleButtonGroup>
          )}
        </>
      )}
      <footer>
        <Typography variant="caption" component="p" sx={{ color: "soft", mb: 1 }}>
          {holdsOwnToken
            ? "The file contains your access token, and may contain those of services."
            : "The file may contain tokens of services."}{" "}
          Passwords, secrets and keys are masked.
          {option === "workflow" &&
            " Before the model can run, enter a client and its secret in the HTTP tasks."}
          {option === "workflow" &&
            selected.some(isOpaqueBody) &&
            " Uploads are sent without their content, since HTTP tasks have no files."}
        </Typography>
        <Button
          variant="contained"
          color="primary"
          fullWidth
          disabled={count === 0 || (useVariables && tokenVariable === "")}
          onClick={save}
        >
          Export {count} {count === 1 ? "call" : "calls"}
        </Button>
      </footer>
    </SidePanelFrame>
  );
}

interface ChoicesProps {
  label: string;
  choices: string[];
  chosen: readonly string[];
  textOf?(choice: string): string;
  onChange(chosen: string[]): void;
}

/** A multiple choice in which no selection means all. */
const Choices = ({ label, choices, chosen, textOf = (choice) => choice, onChange }: ChoicesProps) => (
  <SettingRow as="div">
    {label}
    <Select
      multiple
      displayEmpty
      value={[...chosen]}
      onChange={({ target }) => onChange(target.value as string[])}
      renderValue={(values) => values.map(textOf).join(", ") || "All"}
      IconComponent={(props) => <CaretDownIcon {...props} size={14} style={{ top: "calc(50% - 7px)" }} />}
      slotProps={{ input: { "aria-label": label } }}
      sx={{ width: 150 }}
    >
      {choices.map((choice) => (
        <MenuItem key={choice} value={choice}>
          {textOf(choice)}
        </MenuItem>
      ))}
    </Select>
  </SettingRow>
);
