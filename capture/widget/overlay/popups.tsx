/** What floats over the page: the tooltip with its editor, and the menu of table operations. */
import {
  createElement,
  type FocusEvent,
  type KeyboardEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { isComposingKey } from "#base/keys";
import { getFocusedElement, takeEscape } from "#base/layers";
import type { TableSection } from "#capture/library";
import type { Point } from "../page/coordinates.ts";
import type { TableRequest } from "../page/table-service.ts";
import { text } from "../services.ts";
import { showAt } from "../toolbar/popover.tsx";
import { MenuActionList } from "./menu-action-list.tsx";
import type { Tooltip, ZROCROverlayComponent } from "./ocr-overlay.ts";

interface PopupProps {
  overlay: ZROCROverlayComponent;
  /** Where it stands when no pointer opened it. */
  getFallbackPoint(): Point;
  /** Gives the focus back to the page. */
  resetUIFocus(): void;
}

const tooltipOffset = 16;
/** What a tooltip keeps from the window's edge that it would have passed. */
const tooltipMargin = 32;
/** A band over a whole page would fill the window, and take long to lay out. */
const maxShownCharacters = 300;

export function HighlightTooltip(props: PopupProps & { tooltip: Tooltip; editMode: boolean }) {
  const { overlay, tooltip, editMode, getFallbackPoint, resetUIFocus } = props;
  const { name, value, error, pointer, ocrRect } = tooltip;
  const element = useRef<HTMLElement>(null);

  useLayoutEffect(() => {
    const { x, y } = pointer
      ? { x: pointer.x + tooltipOffset, y: pointer.y + tooltipOffset }
      : getFallbackPoint();
    const keepInside = (start: number, size: number, limit: number) =>
      start + size > limit ? limit - size - tooltipMargin : start;
    if (!element.current) return;
    showAt(element.current, ({ width, height }) => ({
      left: keepInside(x, width, innerWidth),
      top: keepInside(y, height, innerHeight),
    }));
    if (editMode && !element.current.matches(":focus-within"))
      element.current.querySelector("textarea")?.select();
  });

  // The focus may be anywhere in the host's page while the pointer rests on a word.
  useEffect(() => {
    // A host may use the same press to move the focus to the page. That mustn't start an edit.
    let focusAtPress: Element | undefined;
    const onKeyDown = ({ key }: globalThis.KeyboardEvent) => {
      if (key === "F2") focusAtPress = getFocusedElement();
    };
    const onKeyUp = (event: globalThis.KeyboardEvent) => {
      if (event.key !== "F2" || overlay.state.editMode) return;
      if (focusAtPress !== getFocusedElement() || !overlay.startEditing()) return;
      event.preventDefault();
      event.stopPropagation();
    };
    document.addEventListener("keydown", onKeyDown, true);
    document.addEventListener("keyup", onKeyUp);
    return () => {
      document.removeEventListener("keydown", onKeyDown, true);
      document.removeEventListener("keyup", onKeyUp);
    };
  }, [overlay]);

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const isLineFeed = event.shiftKey && overlay.selected?.definition.control.multiLine;
    if (
      isComposingKey(event.nativeEvent) ||
      (event.key !== "Escape" && (event.key !== "Enter" || isLineFeed))
    )
      return;
    event.preventDefault();
    event.stopPropagation();
    overlay.finishEditing(event.key === "Enter" ? { value: event.currentTarget.value, ocrRect } : {});
    if (!overlay.state.editMode) resetUIFocus();
  };

  const leave = ({ currentTarget }: FocusEvent<HTMLTextAreaElement>) => {
    if (!document.hasFocus() || !overlay.state.editMode) return;
    const isTyped = currentTarget.value !== currentTarget.defaultValue;
    overlay.leaveEditing(isTyped ? { value: currentTarget.value, ocrRect } : {});
  };

  return createElement(
    "zr-highlight-tooltip",
    {
      ref: element,
      popover: "manual",
      role: "status",
      class: editMode ? "zr-floating zr-edit" : "zr-floating",
    },
    <small>{name}</small>,
    editMode ? (
      <textarea
        className="zr-tooltip-input"
        aria-label={name}
        defaultValue={value}
        onKeyDownCapture={onKeyDown}
        onBlur={leave}
      />
    ) : (
      value && (
        <div>{value.length > maxShownCharacters ? `${value.slice(0, maxShownCharacters)}…` : value}</div>
      )
    ),
    error && <div className="zr-tooltip-error">{error}</div>,
  );
}

const menuWidth = 200;
const menuOffset = 5;

export function OverlayContextMenu(
  props: PopupProps & { elemId: string; table: TableSection; pointer?: Point },
) {
  const { overlay, elemId, table, pointer, getFallbackPoint, resetUIFocus } = props;
  const element = useRef<HTMLElement>(null);
  // The list takes the focus when it appears, which it can't while the menu is hidden.
  const [isShown, setShown] = useState(false);

  useLayoutEffect(() => {
    const { x, y } = pointer ? { x: pointer.x + menuOffset, y: pointer.y + menuOffset } : getFallbackPoint();
    if (!element.current) return;
    showAt(element.current, ({ height }) => ({
      left: Math.min(x, innerWidth - menuWidth),
      top: Math.min(y, innerHeight - height),
    }));
    setShown(true);
  });

  useEffect(() => {
    const closeOutside = (event: PointerEvent) => {
      // A press on the page closes the menu too, but mustn't also pick a word.
      const [target] = event.composedPath();
      const page = element.current?.closest("zr-ocr-overlay");
      if (target instanceof Node && !page?.contains(target)) overlay.closeContextMenu();
    };
    document.addEventListener("pointerdown", closeOutside);
    return () => document.removeEventListener("pointerdown", closeOutside);
  }, [overlay]);

  const close = () => {
    overlay.closeContextMenu();
    resetUIFocus();
  };
  const item = (
    request: Exclude<TableRequest, "deleteAllRows" | "deleteTrailingRows">,
    icon: string = request,
  ) => ({
    label: text(`table.${request}`),
    icon,
    action() {
      close();
      overlay.options.tableService[request].next(table.section);
    },
  });
  const items = [
    item("autocomplete"),
    { isSeparator: true },
    item("insertRowAbove"),
    item("insertRowBelow"),
    item("deleteCurrentRow", "trash"),
    ...(overlay.options.showDeleteRowsBelow ? [item("deleteRowsBelow", "trash")] : []),
  ];

  return createElement(
    "zr-overlay-context-menu",
    {
      ref: element,
      popover: "manual",
      class: "zr-floating",
      style: { width: menuWidth },
      onKeyDownCapture(event: KeyboardEvent) {
        if (takeEscape(event)) close();
      },
    },
    isShown && <MenuActionList elemId={elemId} label={text("table.menu")} items={items} />,
  );
}
