import {
  AlignCenterHorizontalIcon,
  AlignCenterVerticalIcon,
  ArrowUUpLeftIcon,
  ArrowUUpRightIcon,
  BoundingBoxIcon,
  CheckCircleIcon,
  ClipboardTextIcon,
  CopyIcon,
  CornersOutIcon,
  ExportIcon,
  FolderOpenIcon,
  GitCommitIcon,
  type Icon,
  ListIcon,
  MagnifyingGlassMinusIcon,
  MagnifyingGlassPlusIcon,
  MinusCircleIcon,
  NumberSquareOneIcon,
  QuestionIcon,
  ScissorsIcon,
  SidebarSimpleIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { Fragment, type PointerEvent } from "react";
import type { Command, Editor } from "#diagram/editor";
import { helpItem, shownGroups, type ToolbarItem } from "../toolbar-items.ts";
import { useEditor, useModeler } from "./modeler-context.ts";

const iconOf: Record<string, Icon> = {
  cut: ScissorsIcon,
  copy: CopyIcon,
  paste: ClipboardTextIcon,
  deleteItem: TrashIcon,
  undo: ArrowUUpLeftIcon,
  redo: ArrowUUpRightIcon,
  alignVertical: AlignCenterVerticalIcon,
  alignHorizontal: AlignCenterHorizontalIcon,
  sameSize: BoundingBoxIcon,
  zoomIn: MagnifyingGlassPlusIcon,
  zoomOut: MagnifyingGlassMinusIcon,
  zoomActual: NumberSquareOneIcon,
  zoomFit: CornersOutIcon,
  addBendPoint: GitCommitIcon,
  removeBendPoint: MinusCircleIcon,
  validate: CheckCircleIcon,
  exportModel: ExportIcon,
  importProcess: FolderOpenIcon,
  help: QuestionIcon,
};

interface Props {
  readonly isPaletteOpen: boolean;
  /** Whether the palette or the properties show. */
  readonly isPanelOpen: boolean;
  onTogglePalette(): void;
  onTogglePanels(isOpen: boolean): void;
}

export function Toolbar({ isPaletteOpen, isPanelOpen, onTogglePalette, onTogglePanels }: Props) {
  const { config } = useModeler();
  const editor = useEditor();
  const groups = editor ? shownGroups(config, editor.commands) : [];
  return (
    <div id="editor-toolbar" className="modeler-toolbar" role="toolbar" aria-label="Tools">
      <button
        type="button"
        id="hamburgerMenu"
        className={`toggle-palette-section ${isPaletteOpen ? "side-panels-opened" : "side-panels-closed"}`}
        aria-label="Palette"
        aria-expanded={isPaletteOpen}
        data-hint={isPaletteOpen ? "Hide the palette" : "Show the palette"}
        onClick={onTogglePalette}
      >
        <ListIcon id="hamburgerMenuImage" size={20} />
      </button>
      {groups.map((items, index) => (
        <Fragment key={items[0]?.id}>
          {index > 0 && <span className="toolbar-separator" />}
          {items.map((item) => (
            <ToolButton key={item.id} {...item} />
          ))}
        </Fragment>
      ))}
      <span className="toolbar-space" />
      <button
        type="button"
        id="editor-toggle-button"
        className="btn btn-inverse"
        aria-label="Side panels"
        aria-expanded={isPanelOpen}
        data-hint={isPanelOpen ? "Hide the side panels" : "Show the side panels"}
        onPointerDown={keepFocus}
        onClick={() => onTogglePanels(!isPanelOpen)}
      >
        <SidebarSimpleIcon size={18} />
      </button>
      {config[helpItem.shownBy] && <ToolButton {...helpItem} />}
    </div>
  );
}

function ToolButton({ id }: ToolbarItem) {
  const modeler = useModeler();
  const editor = useEditor();
  const command = editor?.commands.find((each) => each.id === id);
  const ToolIcon = iconOf[id];
  if (!editor || !command || !ToolIcon) return null;
  const isOff = !command.canRun(editor);
  return (
    <button
      type="button"
      id={id === "help" ? "help-button" : undefined}
      className={isOff ? "btn btn-inverse disabled" : "btn btn-inverse"}
      aria-label={command.label}
      aria-disabled={isOff}
      aria-pressed={command.isOn?.(editor)}
      data-hint={hintOf(editor, command)}
      onPointerDown={keepFocus}
      onClick={() => modeler.runTool(id)}
    >
      <ToolIcon size={18} />
    </button>
  );
}

/** After a click on a tool the diagram's own keys still work. */
const keepFocus = (event: PointerEvent) => event.preventDefault();

const isMac = /Mac|iP(hone|ad)/.test(navigator.userAgent);

function hintOf({ diagram }: Editor, { id, label, keys }: Command): string {
  const step = id === "undo" ? diagram.undoLabel : id === "redo" ? diagram.redoLabel : undefined;
  const name = step ? `${label}: ${step}` : label;
  const shortcut = keys?.[0]?.replace("mod", isMac ? "⌘" : "Ctrl").replaceAll("+", " ");
  return shortcut ? `${name}\n${shortcut}` : name;
}
