import { Box, Button, styled, Tooltip } from "@mui/material";
import { useState } from "react";
import type { ServiceFamily } from "#perspectives/process/services";
import { Choice, type Load, TextInput } from "#shell/widgets";
import { useDefinitions } from "./definitions.ts";

/*
 * Controls above a list that narrow it.
 */

export const ScopeBar = styled("div")({
  display: "flex",
  alignItems: "center",
  gap: 12,
  minWidth: 0,
  // Details beside the list can leave less room than the switches need.
  overflow: "clip",
  overflowClipMargin: 4,
  "& > .field": { flex: "0 1 170px", minWidth: 80 },
});

interface ScopeProps {
  /** "" for all. */
  value: string;
  onChange(value: string): void;
}

/** A text that applies on Enter, or when the field is left. */
export function ScopeField({ label, value, onChange }: ScopeProps & { label: string }) {
  const [text, setText] = useState(value);
  const apply = () => text.trim() !== value && onChange(text.trim());
  return (
    <form
      className="field"
      onSubmit={(event) => {
        event.preventDefault();
        apply();
      }}
    >
      <TextInput
        dense
        aria-label={label}
        placeholder={label}
        value={text}
        onChange={setText}
        onBlur={apply}
      />
    </form>
  );
}

interface ModelChoiceProps extends ScopeProps {
  family: ServiceFamily;
  /** Offers only the models of the current subscription. */
  currentOnly: boolean;
}

/** The key of one deployed model. */
export function ModelChoice({ family, currentOnly, value, onChange }: ModelChoiceProps) {
  const definitions = useDefinitions(family, currentOnly);
  const choices = [{ val: "", label: `All ${family.wfService} models` }, ...(definitions.data ?? [])];
  if (!choices.some(({ val }) => val === value)) choices.push({ val: value, label: value });
  return (
    <>
      <Box className="field">
        <Choice dense aria-label="Model" value={value} choices={choices} onChange={onChange} />
      </Box>
      <ReloadDefinitions load={definitions} />
    </>
  );
}

/** Offers another try where the models to choose from couldn't be loaded. */
export const ReloadDefinitions = ({ load }: { load: Load<unknown> }) =>
  load.status === "failed" && (
    <Tooltip describeChild title={`The models could not be loaded. ${load.reason}`}>
      <Button sx={{ flex: "none" }} onClick={load.reload}>
        Load models again
      </Button>
    </Tooltip>
  );
