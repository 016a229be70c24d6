import type { PointerEvent } from "react";
import { classNames } from "#base/class-names";
import { keysText } from "#base/keys";
import type { Command, Editor } from "#diagram/editor";
import { Icon, loadExchange, usePreload } from "#modelers/kit";
import { useEditor, useModeler, useModelerState } from "../modeler-context.ts";
import { toolbarButtonClicked, toolbarSecondaryButtonClicked } from "../toolbar-actions.ts";
import { commandIdOf, type ToolbarItem, visibleItems } from "../toolbar-config.ts";

interface Props {
  readonly isPaletteOpen: boolean;
  /** The palette or the property panel is open. */
  readonly isAnyPanelOpen: boolean;
  onTogglePalette(): void;
  onTogglePanels(isOpen: boolean): void;
}

export function Toolbar({ isPaletteOpen, isAnyPanelOpen, onTogglePalette, onTogglePanels }: Props) {
  const modeler = useModeler();
  const editor = useEditor();
  usePreload(loadExchange);
  const modelType = useModelerState((state) => state.modelType);
  const { items, secondaryItems } = modeler.page.TOOLBAR_CONFIG;
  const visible = editor ? visibleItems(items, modeler.kind.separators, modeler.config, modelType) : [];
  const help = visible.find(({ id }) => id === "help-button");
  const paletteState = isPaletteOpen ? "side-panels-opened" : "side-panels-closed";
  const button = (item: ToolbarItem, onClick = toolbarButtonClicked) => (
    <ToolButton key={item.action} item={item} onClick={() => onClick(modeler, item)} />
  );
  return (
    <div id="editor-toolbar" className="modeler-toolbar" role="toolbar" aria-label="Tools">
      <button
        type="button"
        id="hamburgerMenu"
        className={`toggle-palette-section ${paletteState}`}
        aria-label="Palette"
        aria-expanded={isPaletteOpen}
        data-tooltip={isPaletteOpen ? "Hide the palette" : "Show the palette"}
        onClick={onTogglePalette}
      >
        <span className="hamburgerMenuImgContainer">
          <Icon
            id="hamburgerMenuImage"
            name="action_hamburger_active"
            className={`toggle-palette-section-image ${paletteState}`}
          />
        </span>
      </button>
      <div className="btn-group btn-tools-section">
        {visible
          .filter((item) => item !== help)
          .map((item, index) =>
            // biome-ignore lint/suspicious/noArrayIndexKey: separators have no identity
            item.type === "separator" ? <span key={index} className="toolbar-separator" /> : button(item),
          )}
      </div>
      <div className="btn-group btn-extend pull-right">
        {secondaryItems.map((item) => button(item, toolbarSecondaryButtonClicked))}
        <button
          type="button"
          id="editor-toggle-button"
          className="btn btn-inverse"
          aria-label="Side panels"
          aria-expanded={isAnyPanelOpen}
          data-tooltip={isAnyPanelOpen ? "Hide the side panels" : "Show the side panels"}
          onPointerDown={keepFocus}
          onClick={() => onTogglePanels(!isAnyPanelOpen)}
        >
          <Icon name="action_side_panels" />
        </button>
        {help && button(help)}
      </div>
    </div>
  );
}

function ToolButton({ item, onClick }: { readonly item: ToolbarItem; onClick(): void }) {
  const editor = useEditor();
  if (!editor) return null;
  const command = editor.commands.find(({ id }) => id === commandIdOf(item));
  const label = command?.label ?? item.title;
  // The command's plugin isn't active.
  if (label === undefined) return null;
  const isDisabled = command ? !command.canRun(editor) : item.enabled === false;
  const isPressed = command?.isOn?.(editor);
  return (
    <button
      type="button"
      id={item.id}
      className={classNames("btn btn-inverse", isDisabled && "disabled", isPressed && "pressed")}
      aria-label={label}
      aria-disabled={isDisabled}
      aria-pressed={isPressed}
      data-tooltip={command ? tooltipOf(editor, command) : label}
      onPointerDown={keepFocus}
      // A command may become available once pending edits are committed, so it decides for itself.
      onClick={command || !isDisabled ? onClick : undefined}
    >
      {item.icon ? (
        <Icon name={item.icon} className={command?.id === "zoomActual" ? "icon-large" : undefined} />
      ) : (
        label
      )}
    </button>
  );
}

/** The canvas keeps the focus, so its shortcuts still work after a click. */
const keepFocus = (event: PointerEvent) => event.preventDefault();

function tooltipOf({ diagram }: Editor, { id, label, keys }: Command): string {
  const step = id === "undo" ? diagram.undoLabel : id === "redo" ? diagram.redoLabel : undefined;
  const name = step ? `${label}: ${step}` : label;
  return keys?.[0] ? `${name}\n${keysText(keys[0])}` : name;
}
