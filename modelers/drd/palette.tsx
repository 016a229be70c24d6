/*
 * Renders the palette's entry in an open and a collapsed form, both with the same set of handlers.
 * A mouse drag marks its data with a type of its own, a touch drag starts at the pointer press,
 * and the keyboard adds through the editor without a drag.
 */
import type { ComponentProps } from "react";
import { classNames } from "#base/class-names";
import { useEditor } from "./editor.ts";
import { canvasName } from "./model/drd-json.ts";
import { dragByTouch } from "./touch-drag.ts";

/**
 * While a drag hovers, a drop target can read its types but not its data, so the type itself has
 * to identify it.
 */
export const paletteDragType = `application/${canvasName}`;

/** The palette. Its one entry is dragged onto the canvas, or adds a decision on Enter and Space. */
export function Sidebar({ isCollapsed }: { readonly isCollapsed: boolean }) {
  const editor = useEditor();
  // Not a button, which some browsers can't drag.
  const entry: ComponentProps<"div"> = {
    role: "button",
    tabIndex: 0,
    draggable: true,
    onPointerDown: dragByTouch,
    "aria-label": "Decision table",
    onDragStart: ({ dataTransfer }) => {
      dataTransfer.setData(paletteDragType, "node");
      dataTransfer.effectAllowed = "move";
    },
    // The browser also fires this when a drag is canceled or ends outside a target, so no drop
    // target stays set.
    onDragEnd: () => editor.setView({ dropTargetId: undefined }),
    onKeyDown: (event) => {
      if (event.key !== "Enter" && event.key !== " ") return;
      // Space would otherwise scroll the page.
      event.preventDefault();
      editor.addDecision();
    },
  };
  return (
    <aside className={classNames("drd-palette", isCollapsed && "drd-palleteclosed")} aria-label="Elements">
      {isCollapsed ? (
        <div className="drd-elements-collapsed">
          <div
            {...entry}
            className="qv-icons qv-icon-Elements2_24 qv-icon-elements-align"
            data-tooltip="Decision table"
          />
        </div>
      ) : (
        <div className="drd-elements-expanded">
          <div className="drd-elements-panel decision-toggle-element">
            <i className="qv-icons qv-icon-Elements2_24" aria-hidden="true" />
            <span className="drd-accordion">Elements</span>
          </div>
          <div {...entry} className="decision-elements">
            <i className="qv-icons qv-icon-table2_24" aria-hidden="true" />
            <span className="decision-element-content">Decision table</span>
          </div>
        </div>
      )}
    </aside>
  );
}
