import { ButtonBase, styled } from "@mui/material";
import { CaretDownIcon, CaretUpIcon } from "@phosphor-icons/react";
import { useCallLog } from "#shell/net";
import { tokens } from "#shell/theme";
import { toggleDrawer, useDrawer } from "./drawer-store.ts";

const Panel = styled("section")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: "none",
  borderRadius: tokens.radius.panel,
  overflow: "hidden",
  background: theme.vars.palette.sunken,
  "&[data-size=half]": { height: tokens.drawer.open },
  "&[data-size=full]": { flex: 1 },
  "& .strip": {
    display: "flex",
    alignItems: "center",
    gap: 12,
    height: tokens.height.strip,
    padding: "0 12px",
    color: theme.vars.palette.stripText,
    background: theme.vars.palette.strip,
  },
}));

/** Every service call of the app, below the screen that made it. */
export function ApiDrawer() {
  const size = useDrawer((drawer) => drawer.size);
  const records = useCallLog((log) => log.records);
  return (
    <Panel data-size={size} data-region="drawer" aria-label="API Drawer">
      <div className="strip">
        <ButtonBase
          onClick={toggleDrawer}
          aria-expanded={size !== "strip"}
          sx={{ gap: 1.5, font: "inherit" }}
        >
          {size === "strip" ? <CaretUpIcon /> : <CaretDownIcon />}
          API Drawer
        </ButtonBase>
        {records.length} calls
      </div>
    </Panel>
  );
}
