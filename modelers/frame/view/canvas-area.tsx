import { CaretLeftIcon, CaretRightIcon } from "@phosphor-icons/react";
import { useLayoutEffect, useRef } from "react";
import { useModeler, useModelerState } from "./modeler-context.ts";

interface Props {
  readonly isPaletteOpen: boolean;
  readonly arePropertiesOpen: boolean;
  onToggleProperties(isOpen: boolean): void;
}

/** Where the editor draws, outside of React. */
export function CanvasArea({ isPaletteOpen, arePropertiesOpen, onToggleProperties }: Props) {
  const { canvasArea } = useModeler();
  const refusal = useModelerState((state) => state.refusal);
  const wrapper = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => wrapper.current?.prepend(canvasArea), [canvasArea]);
  const ToggleIcon = arePropertiesOpen ? CaretRightIcon : CaretLeftIcon;
  return (
    <div
      ref={wrapper}
      id="contentCanvasWrapper"
      className={[
        !isPaletteOpen && "collapsedCanvasWrapper",
        !arePropertiesOpen && "collapsed-property-window",
      ]
        .filter(Boolean)
        .join(" ")}
    >
      {refusal && (
        <div className="refusal" role="alert">
          <h2>This model can't be shown</h2>
          <p>{refusal}</p>
        </div>
      )}
      <button
        type="button"
        id="propSectionOpen"
        className="toggle-property-section"
        aria-label="Properties"
        aria-expanded={arePropertiesOpen}
        data-hint={arePropertiesOpen ? "Hide the properties" : "Show the properties"}
        onClick={() => onToggleProperties(!arePropertiesOpen)}
      >
        <ToggleIcon size={14} />
      </button>
    </div>
  );
}
