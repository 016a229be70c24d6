/*
 * Provides the toolbar controls for paging, zooming, rotating and choosing what the pointer does.
 * Most buttons are thin wrappers: CommandButton runs an entry of viewCommands with the store, and
 * ModeButton switches the pointer mode. The page and zoom fields read the current value from the
 * store and send the user's choice back. Controls are disabled while there are no pages.
 */
import {
  ArrowClockwiseIcon,
  ArrowCounterClockwiseIcon,
  ArrowsHorizontalIcon,
  CaretDownIcon,
  CaretUpIcon,
  CursorTextIcon,
  FileArrowUpIcon,
  FrameCornersIcon,
  HandIcon,
  MagnifyingGlassMinusIcon,
  MagnifyingGlassPlusIcon,
  SelectionPlusIcon,
} from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import { cleanUpText } from "#base/intl";
import { showPage, viewCommands, zoomSteps } from "#viewer/pages";
import { actualSizeScale } from "#viewer/services";
import {
  type PointerMode,
  rotate,
  selectCurrentPage,
  selectCurrentPosition,
  selectPageList,
  setPointerMode,
  setScaleSetting,
  ui,
} from "#viewer/store";
import {
  ActionButton,
  Select,
  TextInput,
  useDispatch,
  useIntl,
  useSelector,
  useViewerStore,
} from "#viewer/ui";
import type { Components } from "./slot.tsx";

/**
 * The commands left out have no button here. A name serves both as the key in viewCommands and as
 * the end of the message id, so a new command needs a text as well.
 */
type CommandName = Exclude<keyof typeof viewCommands, "actualSize" | "cancel" | "firstPage" | "lastPage">;

export const usePageCount = (): number => useSelector((state) => selectPageList(state).length);

/**
 * The caller's disabled flag adds to the check for pages and cannot lift it.
 */
function CommandButton(props: { name: CommandName; icon: ReactNode; shortcut: string; disabled?: boolean }) {
  const store = useViewerStore();
  const hasPages = usePageCount() > 0;
  return (
    <ActionButton
      icon={props.icon}
      tooltip={store.intl.formatMessage(`command.${props.name}`)}
      shortcut={props.shortcut}
      disabled={props.disabled || !hasPages}
      onClick={() => viewCommands[props.name](store)}
    />
  );
}

/**
 * A click on the active mode goes back to select, so pan and zoom work as toggles, while select
 * stays on when it is clicked again.
 */
function ModeButton({ mode, icon }: { mode: Exclude<PointerMode, "markup">; icon: ReactNode }) {
  const dispatch = useDispatch();
  const isActive = useSelector((state) => ui.select(state).pointerMode === mode);
  return (
    <ActionButton
      icon={icon}
      tooltip={useIntl().formatMessage(`pointerMode.${mode}`)}
      emphasis={isActive}
      disabled={usePageCount() === 0}
      onClick={() => dispatch(setPointerMode({ mode: isActive ? "select" : mode }))}
    />
  );
}

function RotatePageButton() {
  const dispatch = useDispatch();
  // The action carries this page, so the turn is meant for it alone, and without a current page
  // the button is disabled.
  const page = useSelector(selectCurrentPage);
  return (
    <ActionButton
      icon={<FileArrowUpIcon style={{ rotate: "90deg" }} />}
      tooltip={useIntl().formatMessage("command.rotatePage")}
      disabled={!page}
      onClick={() => dispatch(rotate({ degrees: 90, page }))}
    />
  );
}

/** Shows the zoom in percent, also while a rule sets it. */
function ZoomSelector() {
  const intl = useIntl();
  const dispatch = useDispatch();
  // The store's scale is divided by actualSizeScale, so that 1 means 100 percent here. A chosen
  // step is multiplied by it again on the way back.
  const zoom = useSelector((state) => ui.select(state).scale / actualSizeScale);
  // Rounds to whole percents, so a factor of 1.254 reads as 125.
  const percent = (factor: number) =>
    intl.formatMessage("ZoomSelector.percent", { percent: Math.round(factor * 100) });
  // The constant type lets find return one of the three rule names. A value that is not among them
  // must be a step, so 1.5 is read as a number and becomes one and a half times the actual size.
  const rules = ["auto", "width", "page"] as const;
  // The value is rounded to two decimals, so a zoom of 1.4999 gives the text 1.5, just as a step
  // of 1.5 does.
  return (
    <Select
      ariaLabel={intl.formatMessage("ZoomSelector.ariaLabel")}
      value={String(Math.round(zoom * 100) / 100)}
      placeholder={percent(zoom)}
      disabled={usePageCount() === 0}
      choices={[
        ...rules.map((value) => ({ value, label: `ZoomSelector.${value}` })),
        ...zoomSteps.map((step) => ({ value: String(step), label: percent(step) })),
      ]}
      onChange={(value) =>
        dispatch(
          setScaleSetting({
            setting: rules.find((rule) => rule === value) ?? Number(value) * actualSizeScale,
          }),
        )
      }
    />
  );
}

function PageSelector() {
  const store = useViewerStore();
  const position = useSelector(selectCurrentPosition);
  const total = usePageCount();
  // Undefined means that nobody is typing and the field follows the current page. While it is a
  // string, scrolling does not overwrite what the user enters.
  const [typed, setTyped] = useState<string>();
  function commit() {
    const number = cleanUpText(typed ?? "").trim();
    // Pages are counted from 1 in the field and from 0 in the store, so 12 leads to position 11.
    // Empty text, letters, signs and decimals are dropped without a message.
    if (/^\d+$/.test(number)) showPage(store, Number(number) - 1);
    // Puts the current page back in the field, also after a rejected entry. Because Enter clears
    // the text, the blur that follows later finds nothing typed and does not jump again.
    setTyped(undefined);
  }
  // Without pages, total - 1 is -1, which disables the next button, and the field stays blank. Its
  // width has room for at least two digits and grows with the page count.
  return (
    <div className="qv-ny-page-selector">
      <CommandButton name="previousPage" icon={<CaretUpIcon />} shortcut="P" disabled={position === 0} />
      <CommandButton name="nextPage" icon={<CaretDownIcon />} shortcut="N" disabled={position >= total - 1} />
      <TextInput
        value={typed ?? (total === 0 ? "" : position + 1)}
        ariaLabel={store.intl.formatMessage("PageSelector.ariaLabel")}
        inputMode="numeric"
        disabled={total === 0}
        style={{ width: `calc(${Math.max(2, String(total).length)}ch + 20px)` }}
        onChange={({ target }) => setTyped(target.value)}
        onFocus={({ target }) => target.select()}
        onBlur={commit}
        onKeyDown={({ key }) => key === "Enter" && commit()}
      />
      <span>{store.intl.formatMessage("PageSelector.total", { total })}</span>
    </div>
  );
}

/** The controls that change how the pages show. */
export const viewControls: Components = {
  PageSelector,
  ZoomSelector,
  // The keys here are the layout's names and need not resemble the command, as with
  // ZoomExtentsButton, which runs fitPage.
  ZoomInButton: () => <CommandButton name="zoomIn" icon={<MagnifyingGlassPlusIcon />} shortcut="+" />,
  ZoomOutButton: () => <CommandButton name="zoomOut" icon={<MagnifyingGlassMinusIcon />} shortcut="-" />,
  ZoomWidthButton: () => <CommandButton name="fitWidth" icon={<ArrowsHorizontalIcon />} shortcut="W" />,
  ZoomExtentsButton: () => <CommandButton name="fitPage" icon={<FrameCornersIcon />} shortcut="F" />,
  RotateButton: () => <CommandButton name="rotateClockwise" icon={<ArrowClockwiseIcon />} shortcut="R" />,
  RotateCounterclockwiseButton: () => (
    <CommandButton name="rotateCounterclockwise" icon={<ArrowCounterClockwiseIcon />} shortcut="Shift + R" />
  ),
  RotatePageButton,
  SelectTextButton: () => <ModeButton mode="select" icon={<CursorTextIcon />} />,
  PanButton: () => <ModeButton mode="pan" icon={<HandIcon />} />,
  ZoomToRectangleButton: () => <ModeButton mode="zoom" icon={<SelectionPlusIcon />} />,
};
