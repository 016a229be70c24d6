/*
 * Supplies the controls that a layout can name for the document, the layout and the host, gathered
 * at the end in one map from component name to component. Each reads what it shows from the store
 * through selectors and acts by dispatching: either an action that changes the viewer, or a viewer
 * event that leaves the response to the host. Custom buttons and dropdowns share a hook that reads
 * their layout entry and names their event.
 */
import {
  DownloadSimpleIcon,
  ExportIcon,
  GearSixIcon,
  InfoIcon,
  CornersOutIcon as MaximizeButton,
  CornersInIcon as MinimizeButton,
  PuzzlePieceIcon,
  SidebarSimpleIcon,
  StarIcon,
  XIcon,
} from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { useShallow } from "zustand/react/shallow";
import { readList, readRecord, readText } from "#base/json";
import { exportModal, readChoices } from "#viewer/export";
import { SearchField, searchOptionNames } from "#viewer/search";
import {
  app,
  content,
  download,
  layout,
  selectActivePid,
  selectActivePublication,
  selectLayoutEntry,
  setMaximized,
  setSidebar,
  toggleModalVisible,
  type ViewerState,
  viewerEvent,
} from "#viewer/store";
import {
  ActionButton,
  type LayoutComponentProps,
  Select,
  useIntl,
  useSelector,
  useViewerStore,
} from "#viewer/ui";
import { listSidebars } from "./sidebars.ts";
import type { Components } from "./slot.tsx";
import { usePageCount } from "./view-controls.tsx";

/** Characters of a version that show when it is longer than one more. */
const versionLength = 6;

/**
 * The names that a custom button's `icon` may have. Any other name gets the puzzle piece.
 */
const customIcons = new Map<string, ReactNode>([
  ["info", <InfoIcon key="info" />],
  ["settings", <GearSixIcon key="settings" />],
  ["star", <StarIcon key="star" />],
]);

/**
 * Takes both the host's permission and a source with a URL, so either one missing disables the
 * download.
 */
export const selectCanDownload = (state: ViewerState): boolean =>
  Boolean(app.select(state).allowDownload && selectActivePublication(state)?.source.url);

/**
 * The file name of the active publication goes before the title in the status. The version set for
 * the app counts only beside a title: with no title, an app version of "3" and a document version
 * of "2", the result is "2".
 */
function selectTitle(state: ViewerState) {
  const { docInfo } = content.select(state).status ?? {};
  const own = selectActivePublication(state)?.source.filenameHint;
  const title = own || docInfo?.title || "";
  return { title, version: (title && readText(app.select(state).version)) || readText(docInfo?.version) };
}

function TitleText() {
  // The selector builds a new object on each call, so the fields must be compared; otherwise every
  // change in the store would look like a new title.
  const { title } = useSelector(useShallow(selectTitle));
  return (
    <span className="document-title" title={title}>
      {title}
    </span>
  );
}

function DocumentTitle() {
  const intl = useIntl();
  // A version of seven characters shows whole, while "12345678" becomes "123456...", so the dots
  // never replace just one character.
  const { version } = useSelector(useShallow(selectTitle));
  // In a small viewer only the class changes; the version stays in the document.
  const isSmall = useSelector((state) => app.select(state).size === "S");
  return (
    <div className="document-title-frame" data-testid="document-title-frame">
      <TitleText />
      <div className={version && !isSmall ? "document-version" : "version-hidden"}>
        <span className="document-version-text" data-testid="document-version-text">
          {intl.formatMessage("DocumentTitle.version")}
          <b>{version.length > versionLength + 1 ? `${version.slice(0, versionLength)}...` : version}</b>
        </span>
      </div>
    </div>
  );
}

function Maximize({ id }: LayoutComponentProps) {
  const { dispatch, intl } = useViewerStore();
  const maximized = useSelector((state) => app.select(state).maximized);
  // Names what a click will do, not the present state, and completes the message keys, as in
  // `Maximize.minimizeTooltip`.
  const verb = maximized ? "minimize" : "maximize";
  return (
    <div id={id} className="ny-full-screen-button">
      <ActionButton
        icon={maximized ? <MinimizeButton /> : <MaximizeButton />}
        tooltip={intl.formatMessage(`Maximize.${verb}Tooltip`)}
        arialabel={intl.formatMessage(`Maximize.${verb}AriaLabel`)}
        onClick={() => {
          // Both lines use the value from before the click: if the viewer was maximized, it is now
          // restored and the host hears `viewerCollapsed`.
          dispatch(setMaximized({ maximized: !maximized }));
          dispatch(viewerEvent({ name: maximized ? "viewerCollapsed" : "viewerExpanded" }));
        }}
      />
    </div>
  );
}

/**
 * Closes nothing itself, but asks the host to. A size that is missing, zero or not a number
 * becomes undefined, which leaves the icon its default size.
 */
function CloseControl({ tooltip, size }: { tooltip: "close" | "ClosePreviewButton.tooltip"; size: unknown }) {
  const { dispatch, intl } = useViewerStore();
  return (
    <ActionButton
      icon={<XIcon size={Number(size) || undefined} />}
      tooltip={intl.formatMessage(tooltip)}
      onClick={() => dispatch(viewerEvent({ name: "close" }))}
    />
  );
}

function DownloadButton() {
  const { dispatch, intl } = useViewerStore();
  const canDownload = useSelector(selectCanDownload);
  return (
    <ActionButton
      icon={<DownloadSimpleIcon />}
      tooltip={intl.formatMessage("DownloadButton.original")}
      disabled={!canDownload}
      onClick={() => dispatch(download())}
    />
  );
}

/**
 * Disabled at a page count of zero, where `exportDocument` would only fail for want of a document.
 */
function ExportButton() {
  const { dispatch, intl } = useViewerStore();
  return (
    <ActionButton
      icon={<ExportIcon />}
      tooltip={intl.formatMessage("Export.submit")}
      disabled={usePageCount() === 0}
      onClick={() => dispatch(toggleModalVisible({ modal: exportModal, force: true }))}
    />
  );
}

/** Opens and closes the sidebar that `sidebarName` or `layoutKey` names, by default the first. */
function ToggleSidebarButton({ sidebarName, layoutKey }: LayoutComponentProps) {
  const { dispatch, intl } = useViewerStore();
  const document = useSelector(layout.select);
  const sidebars = listSidebars(document);
  // A name that matches no sidebar also falls back to the first. With no sidebars at all the
  // button is disabled.
  const sidebar = sidebars.find(({ name }) => name === (sidebarName ?? layoutKey)) ?? sidebars[0];
  // A stored state wins, even when it is false. Until there is one, the initial tab decides: 0 or
  // more means open, -1 closed.
  const isOpen =
    sidebar !== undefined && (document.sidebarStates[sidebar.name]?.open ?? sidebar.initialTab >= 0);
  return (
    <ActionButton
      icon={<SidebarSimpleIcon />}
      tooltip={intl.formatMessage("ToggleSidebarButton.tooltip")}
      emphasis={isOpen}
      disabled={!sidebar}
      onClick={() => sidebar && dispatch(setSidebar({ name: sidebar.name, open: !isOpen }))}
    />
  );
}

/** Its entry lists the options that it offers; without one it offers all. */
function SearchTextInput({ layoutKey }: LayoutComponentProps) {
  const entry = useSelector((state) => selectLayoutEntry(state, layoutKey));
  // Only a list restricts the options, so an empty list offers none, while an entry of another
  // kind offers all. Filtering the known names keeps their order and drops unknown ones.
  const named = readChoices(entry).map(({ value }) => value);
  return (
    <SearchField
      options={searchOptionNames.filter((name) => !Array.isArray(entry) || named.includes(name))}
    />
  );
}

/**
 * Gives custom controls their texts and their event. A control without a `layoutKey` uses its
 * component name, both to find its entry and to name the event: the key "approve" with "Click"
 * raises `approveClick`.
 */
function useCustomControl(
  { component, layoutKey = component }: LayoutComponentProps,
  event: "Click" | "Select",
) {
  const { dispatch, getState, intl } = useViewerStore();
  const entry = readRecord(useSelector((state) => selectLayoutEntry(state, layoutKey)));
  const label = intl.formatLabel(readText(entry.label));
  return {
    entry,
    label,
    tooltip: intl.formatLabel(readText(entry.toolTip)) || label || layoutKey,
    // Reads the active publication when the user acts, not when the control was drawn, so the host
    // gets the current id. The caller's details come last and would replace a field of the same
    // name.
    raise: (detail: object) =>
      dispatch(
        viewerEvent({
          name: `${layoutKey}${event}`,
          detail: { layoutKey, pid: selectActivePid(getState()), ...detail },
        }),
      ),
  };
}

function CustomButton(props: LayoutComponentProps) {
  const { entry, label, tooltip, raise } = useCustomControl(props, "Click");
  // Takes the viewer's own state out of the layout slice, so that the event's `layout` holds the
  // rest of the document without it.
  const { sidebarStates, setLayoutComplete, ...document } = useSelector(layout.select);
  // Shown if the entry names an icon or has no label, so a button with just a label is text only
  // and none is ever blank.
  const icon = customIcons.get(readText(entry.icon)) ?? <PuzzlePieceIcon />;
  return (
    <ActionButton
      icon={
        <>
          {(entry.icon || !label) && icon}
          {label}
        </>
      }
      tooltip={tooltip}
      arialabel={label || tooltip}
      onClick={() => raise({ layout: document })}
    />
  );
}

function CustomDropdown(props: LayoutComponentProps) {
  // The value below stays empty, so the dropdown keeps showing its label: a choice is reported to
  // the host as a command and isn't kept.
  const { entry, label, tooltip, raise } = useCustomControl(props, "Select");
  return (
    <Select
      value=""
      placeholder={label || tooltip}
      ariaLabel={tooltip}
      choices={readChoices(readList(entry.options))}
      onChange={(value) => raise({ value })}
    />
  );
}

/** The controls that concern the document as a whole, the layout or the host. */
export const documentControls: Components = {
  TitleText,
  DocumentTitle,
  Maximize,
  DownloadButton,
  ExportButton,
  ToggleSidebarButton,
  SearchTextInput,
  CustomButton,
  CustomDropdown,
  // Passes on the size alone, so the layout can't change the tooltip.
  CloseButton: ({ size }) => <CloseControl tooltip="close" size={size} />,
  ClosePreviewButton: ({ size }) => <CloseControl tooltip="ClosePreviewButton.tooltip" size={size} />,
  Separator: () => <hr className="qv-ny-separator" />,
};
