/** Which controls the toolbars show. */
import { type PageCommand, PopoverSliderComponent } from "#capture/library";
import {
  isKeyOf,
  modesByCommand,
  type PageControls,
  switchesByCommand,
} from "../page/page-control-service.ts";
import { zoomMax, zoomMin } from "../page/zoom.ts";
import { text } from "../services.ts";
import type { ToolbarControl } from "../toolbar/toolbar.tsx";
import type { ZRPageViewerComponent } from "./page-viewer.ts";

const paging = ["firstPage", "previousPage", "nextPage", "lastPage"] as const;
const zooming = ["zoomOut", "zoom", "zoomIn", "width", "fitpage"] as const;
const toggles = [
  "highlightCaptured",
  "suggest",
  "onImageNavigation",
  "fieldNavigation",
  "onIssueNavigation",
] as const;
const edits = [
  ...(["rotateLeft", "rotateRight", "crop", "deskew", "overscan", "despeckle", "lineRemoval"] as const),
  ...(["grayscale", "blkwht", "color", "brighten", "contrast"] as const),
];

type Command = (typeof paging | typeof zooming | typeof toggles | typeof edits)[number] | OtherCommand;
type OtherCommand = "SuggestAddress" | "undo" | "redo" | "fixIssues" | "trash" | "flag2";

/** The widget's own toolbar. */
export function widgetControls(
  controls: PageControls,
  hasPages: boolean,
  hasEntities: boolean,
): ToolbarControl[] {
  const commands: Command[] = [...zooming, ...toggles, ...(hasEntities ? (["SuggestAddress"] as const) : [])];
  return commands.map((command) => ({ ...createControl(command, controls), disabled: !hasPages }));
}

/** The control bar of a page viewer. */
export function viewerControls(viewer: ZRPageViewerComponent, controls: PageControls): ToolbarControl[] {
  const { type, index, cropBorders, disableControls, isDamaged } = viewer.state;
  const page = viewer.displayPage;
  const steps = viewer.pages.length > 1 ? paging : [];
  const byType: Record<typeof type, readonly Command[]> = {
    Review: paging,
    View: [...steps, ...zooming, "fixIssues"],
    Scan: [...steps, ...zooming, "fixIssues"],
    Edit: [...steps, "undo", "redo", ...edits, ...zooming, "flag2", "trash"],
    Zoom: [...steps, ...zooming],
    Annotate: [],
  };
  const isEnabled = (command: Command) => {
    const step = paging.find((name) => name === command);
    if (step) return viewer.indexAfter(step) !== index;
    if (command === "flag2") return viewer.flagChoices.length > 0;
    if (command === "undo") return page?.moreUndoChanges;
    if (command === "redo") return page?.moreRedoChanges;
    return page?.fileType === "image" && !isDamaged;
  };
  return byType[cropBorders ? "Zoom" : type].map((command) => ({
    ...createControl(command, controls),
    disabled: disableControls || !isEnabled(command),
  }));
}

function createControl(icon: Command & PageCommand, controls: PageControls): ToolbarControl {
  const name = text(`command.${icon}`);
  const slider = (slideValue: number, minRange: number, maxRange: number) => ({
    extendedAction: {
      component: PopoverSliderComponent,
      data: { name, slideValue, minRange, maxRange, postfix: "%" },
    },
  });
  if (isKeyOf(switchesByCommand, icon)) return { icon, name, active: controls[switchesByCommand[icon]] };
  if (isKeyOf(modesByCommand, icon))
    return { icon, name, active: controls.navigationMode === modesByCommand[icon] };
  if (icon === "brighten" || icon === "contrast") return { icon, name, ...slider(0, -100, 100) };
  if (icon !== "zoom") return { icon, name };
  return {
    icon,
    name,
    title: `${name}: ${controls.zoomValue}%`,
    ...slider(controls.zoomValue, zoomMin, zoomMax),
  };
}
