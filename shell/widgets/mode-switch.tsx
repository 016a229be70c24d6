import { ButtonBase, Switch, styled, Tooltip } from "@mui/material";
import type { Icon } from "@phosphor-icons/react";

const Row = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  "& .caption": { font: "inherit", fontSize: 12, color: theme.vars.palette.faint },
  "& .caption[aria-pressed=true]": { color: theme.vars.palette.ink, boxShadow: "0 1px currentColor" },
  "& .caption:focus-visible": { outline: `2px solid ${theme.vars.palette.here}` },
  "& .MuiSwitch-root": { width: 62, height: 34, padding: 7 },
  "& .MuiSwitch-root .MuiSwitch-switchBase": {
    margin: 1,
    padding: 0,
    color: "white",
    transform: "translateX(6px)",
    "&.Mui-checked": { transform: "translateX(22px)" },
    "& + .MuiSwitch-track": { opacity: 1, borderRadius: 10, backgroundColor: "#aab4be" },
  },
  "& .thumb": { boxSizing: "border-box", padding: 8, borderRadius: "50%", background: "#446a91" },
  "& .Mui-checked .thumb": { background: "#32a852" },
}));

interface ModeSwitchProps {
  /** True for the right side. */
  value: boolean;
  setValue(value: boolean): void;
  iconLeft: Icon;
  iconRight: Icon;
  textLeft: string;
  textRight: string;
  /** Hints on the captions. */
  descLeft?: string;
  descRight?: string;
}

/** A switch between two modes, each with a caption at its side. */
export function ModeSwitch({ value, setValue, iconLeft: Left, iconRight: Right, ...texts }: ModeSwitchProps) {
  const caption = (side: boolean, text: string, description = "") => (
    <Tooltip title={description} describeChild>
      <ButtonBase className="caption" aria-pressed={value === side} onClick={() => setValue(side)}>
        {text}
      </ButtonBase>
    </Tooltip>
  );
  return (
    <Row>
      {caption(false, texts.textLeft, texts.descLeft)}
      <Switch
        checked={value}
        icon={<Left className="thumb" size={32} weight="fill" />}
        checkedIcon={<Right className="thumb" size={32} weight="fill" />}
        slotProps={{ input: { "aria-label": texts.textRight } }}
        onChange={({ target }) => setValue(target.checked)}
      />
      {caption(true, texts.textRight, texts.descRight)}
    </Row>
  );
}
