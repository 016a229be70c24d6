/*
 * Lays out the canvas, the property panel and the button that folds the panel. The editor's
 * container is a DOM element that the modeler owns and React doesn't render, so an effect puts it
 * into the wrapper. Whether the panel is open is the parent's state: a click only reports the
 * wanted value.
 */
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { classNames } from "#base/class-names";
import { Icon } from "#modelers/kit";
import { useModeler, useModelerState } from "../modeler-context.ts";

interface Props {
  readonly isPaletteOpen: boolean;
  readonly arePropertiesOpen: boolean;
  /**
   * Gets the state to change to: a click while the panel is open passes false.
   */
  onToggleProperties(isOpen: boolean): void;
  /** The property panel. */
  readonly children: ReactNode;
}

/** Mounts the editor's container beside the property panel, and shows the reason if the model was refused. */
export function CanvasArea({ isPaletteOpen, arePropertiesOpen, onToggleProperties, children }: Props) {
  const { canvasArea, kind } = useModeler();
  const refusal = useModelerState((state) => state.refusal);
  const wrapper = useRef<HTMLDivElement>(null);
  // Runs before the browser paints, so the wrapper isn't seen without its canvas. Prepending
  // places the container ahead of the elements that React renders.
  useLayoutEffect(() => wrapper.current?.prepend(canvasArea), [canvasArea]);
  return (
    <div
      ref={wrapper}
      id="contentCanvasWrapper"
      className={classNames(
        !isPaletteOpen && "collapsedCanvasWrapper",
        arePropertiesOpen ? "properties-helper-opened" : "collapsed-property-window",
      )}
    >
      {refusal && (
        <div className="refusal" role="alert">
          <h2>{kind.refusalTitle}</h2>
          <p>{refusal}</p>
        </div>
      )}
      <button
        type="button"
        id="propSectionOpen"
        className="toggle-property-section"
        aria-label="Properties"
        aria-expanded={arePropertiesOpen}
        data-tooltip={arePropertiesOpen ? "Hide the properties" : "Show the properties"}
        onClick={() => onToggleProperties(!arePropertiesOpen)}
      >
        <Icon name={arePropertiesOpen ? "canvas_caret_right" : "canvas_caret_left"} />
      </button>
      {children}
    </div>
  );
}
