import { styled, useMediaQuery } from "@mui/material";
import { Suspense, useEffect, useState } from "react";
import { keysOf } from "#base/keys";
import { printWholeTexts } from "#base/print";
import { useAppContext } from "#shell/context";
import { ApiDrawer, toggleDrawer, useDrawer } from "#shell/drawer";
import { closePanel, useNavigation } from "#shell/perspective";
import { installationSetting } from "#shell/settings";
import { tokens } from "#shell/theme";
import { LoadingBar } from "#shell/widgets";
import { NothingEnabled } from "./nothing-enabled.tsx";
import { NotificationBar } from "./notification-bar.tsx";
import { Rail } from "./rail.tsx";
import { closeDetails, focusNextRegion, isTyping, keepFocus } from "./regions.ts";
import { PanelScreen, Screen } from "./screen.tsx";

const Window = styled("div")(({ theme }) => ({
  display: "flex",
  height: "100%",
  background: theme.vars.palette.ground,
  "& .column": {
    position: "relative",
    display: "flex",
    flexDirection: "column",
    flex: 1,
    minWidth: 0,
    padding: "0 8px 8px 0",
  },
  "& .screen": {
    display: "flex",
    flex: 1,
    minHeight: 0,
    marginBottom: 8,
    borderRadius: tokens.radius.panel,
    border: `1px solid ${theme.vars.palette.line}`,
    background: theme.vars.palette.surface,
    // In a low window, a modeler is taller than its place.
    overflow: "hidden auto",
  },
  // The rail shows the same to the eye.
  "& .spoken": tokens.spoken,
  "& .screen > [role=tabpanel]": { display: "flex", flex: 1, minWidth: 0, minHeight: 0 },
  "& [data-region]:focus": { outline: "none" },
  "& [hidden]": { display: "none" },
  "& .perspective:not([hidden])": { display: "contents" },
  "& .panel": { marginTop: 8 },
  "& .above-drawer": { position: "relative", height: 0, zIndex: theme.zIndex.snackbar },
}));

/** For people who only use the screens, without the tools for developing. */
const isSimpleVersion = installationSetting("REACT_APP_SIMPLE_VERSION") === "true";

/** Closes the topmost thing: the details panel, else the panel over the perspective. */
function closeLast(): boolean {
  if (closeDetails()) return true;
  if (!useNavigation.getState().openPanel || isTyping()) return false;
  closePanel();
  return true;
}

interface FrameProps {
  user: string;
  region: string;
  onLogin(): void;
  onConfig(): void;
  onUser(): void;
}

/** The window: rail, tabs, screen, and the API Drawer below them. */
export function Frame({ user, region, onLogin, onConfig, onUser }: FrameProps) {
  const { perspectives, current, started, panels, openPanel, canvasOpen } = useNavigation();
  const drawerSize = useDrawer((drawer) => drawer.size);
  const hasDrawer = useAppContext((appCtx) => appCtx.config.debug.enabled) && !isSimpleVersion;
  const narrow = useMediaQuery(`(width < ${tokens.narrowBelow}px)`);
  // The rail's state is remembered separately for canvas editors and for other screens.
  const place = canvasOpen ? "canvas" : "list";
  const [choices, setChoices] = useState<{ canvas?: boolean; list?: boolean }>({});
  const folded = choices[place] ?? (narrow || canvasOpen);
  const openConfig = isSimpleVersion ? undefined : onConfig;
  const perspective = perspectives.find(({ id }) => id === current);
  const panel = panels.find(({ id }) => id === openPanel?.id);

  useEffect(() => {
    const end = new AbortController();
    keepFocus(end.signal);
    const findFields = () => document.querySelectorAll(".MuiInputBase-input:not([aria-hidden])");
    printWholeTexts(findFields, end.signal);
    window.addEventListener(
      "keydown",
      (event) => {
        if (event.key === "F6") focusNextRegion(event.shiftKey ? -1 : 1);
        else if (keysOf(event) === "mod+J") toggleDrawer();
        else if (event.key !== "Escape" || event.defaultPrevented || !closeLast()) return;
        event.preventDefault();
      },
      end,
    );
    return () => end.abort();
  }, []);

  return (
    <Window>
      <Rail
        folded={folded}
        user={user}
        region={region}
        onFold={() => setChoices({ ...choices, [place]: !folded })}
        onLogin={onLogin}
        onConfig={openConfig}
        onUser={onUser}
      />
      <div className="column">
        <div className="perspective" hidden={panel !== undefined && !panel.isDialog}>
          {perspective && (
            <Screen
              key={perspective.id}
              perspective={perspective}
              covered={drawerSize === "full"}
              onConfig={openConfig}
            />
          )}
          {(!started || current === null) && (
            <main className="screen panel" data-region="screen" hidden={drawerSize === "full"}>
              {started ? (
                <NothingEnabled title="All perspectives are disabled" onConfig={openConfig} />
              ) : (
                <LoadingBar name="the configuration" />
              )}
            </main>
          )}
        </div>
        {panel && openPanel && (
          <PanelScreen panel={panel} props={openPanel.props} covered={drawerSize === "full"} />
        )}
        <div className="above-drawer">
          <Suspense>{perspectives.map(({ id, Overlay }) => Overlay && <Overlay key={id} />)}</Suspense>
        </div>
        <NotificationBar />
        {hasDrawer && <ApiDrawer />}
      </div>
    </Window>
  );
}
