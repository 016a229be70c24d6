import { Switch, styled, Tooltip } from "@mui/material";
import type { Icon } from "@phosphor-icons/react";
import { useId } from "react";

/** On is green and off is red, so that a list shows at a glance what it leaves out. */
const ListSwitch = styled(Switch)(({ theme }) => ({
  width: 28,
  height: 16,
  "& .MuiSwitch-thumb": { width: 12, height: 12 },
  "& .MuiSwitch-track": {
    backgroundColor: `color-mix(in srgb, ${theme.vars.palette.failed} 50%, transparent)`,
  },
  "& .MuiSwitch-switchBase": {
    color: theme.vars.palette.onHere,
    "&.Mui-checked": { transform: "translateX(12px)" },
    "&.Mui-checked + .MuiSwitch-track": { backgroundColor: theme.vars.palette.done },
  },
}));

/** The same with room for an icon at both ends of its track. */
const IconSwitch = styled(ListSwitch)({
  width: 56,
  height: 24,
  "& .MuiSwitch-thumb": { width: 20, height: 20 },
  "& .MuiSwitch-track": { borderRadius: 12 },
  "& .MuiSwitch-switchBase.Mui-checked": { transform: "translateX(32px)" },
});

const Box = styled("div")(({ theme }) => ({
  position: "relative",
  display: "inline-flex",
  flexDirection: "column",
  alignItems: "flex-start",
  "& label": {
    maxWidth: "100%",
    fontSize: 10,
    lineHeight: "14px",
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  "&[data-on=false] label": { color: theme.vars.palette.faint },
  "& > svg": { position: "absolute", top: 6, color: theme.vars.palette.onHere, pointerEvents: "none" },
}));

interface LabelledSwitchProps {
  value: boolean;
  setValue(value: boolean): void;
  /** Icons in the track, shown beside the thumb. */
  iconBefore?: Icon;
  iconAfter?: Icon;
  labelText?: string;
  tooltipText?: string;
  inMaxWidth?: number;
}

/** A switch above a list, with its label below. */
export function LabelledSwitch({
  value,
  setValue,
  iconBefore: Before,
  iconAfter: After,
  labelText,
  tooltipText,
  inMaxWidth,
}: LabelledSwitchProps) {
  const id = useId();
  const OwnSwitch = Before || After ? IconSwitch : ListSwitch;
  return (
    <Tooltip title={tooltipText} placement="top">
      <Box data-on={value} style={{ maxWidth: inMaxWidth ?? "100%" }}>
        <OwnSwitch
          id={id}
          checked={value}
          slotProps={{ input: { "aria-label": labelText ?? tooltipText } }}
          onChange={({ target }) => setValue(target.checked)}
        />
        {Before && <Before size={12} style={{ left: 12 }} />}
        {After && <After size={12} style={{ left: 32 }} />}
        {labelText && <label htmlFor={id}>{labelText}</label>}
      </Box>
    </Tooltip>
  );
}
