import { classNames } from "#base/class-names";
import type { Stencil } from "#diagram/core";
import { newShapes } from "#diagram/plugins";
import { textOf } from "#diagram/stencilsets";
import { Icon } from "#modelers/kit";
import { useModeler, useModelerState } from "../modeler-context.ts";
import { type PaletteGroup, paletteIcon } from "./palette-groups.ts";
import { StencilIcon } from "./stencil-icon.tsx";

interface Props {
  readonly groups: readonly PaletteGroup[];
  readonly openGroup: string | undefined;
  iconOf(group: string): string | undefined;
  onOpenGroup(name: string | undefined): void;
}

/** One group is open at a time. Its entries are dragged onto the canvas, or added by a click or Enter. */
export function Palette({ groups, openGroup, iconOf, onOpenGroup }: Props) {
  return (
    <nav id="paletteSection" className="palette-section" aria-label="Palette">
      {groups.map(({ name, stencils }) => {
        const isOpen = name === openGroup;
        return (
          <section key={name} className={`stencil-group ${isOpen ? "expanded" : "collapsed"}`}>
            <button
              type="button"
              className={classNames(
                "stencil-group-header root-stencil-item",
                isOpen && "stencil-group-expand",
              )}
              aria-expanded={isOpen}
              // A narrow palette cuts long words.
              title={textOf(name)}
              onClick={() => onOpenGroup(isOpen ? undefined : name)}
            >
              <span className="stencil-group-icon stencilMenuIcon">
                <StencilIcon name={iconOf(name)} />
              </span>
              <span
                className={`stencil-header stencil-group-header-title stencil-group-header-title-${isOpen ? "active" : "inactive"}`}
              >
                {textOf(name)}
              </span>
              <Icon
                name={isOpen ? "canvas_caret_up" : "canvas_caret_down"}
                className={isOpen ? "upArrow" : "downArrow"}
              />
            </button>
            {isOpen && (
              <ul>
                {stencils.map((stencil) => (
                  <Entry key={stencil.id} stencil={stencil} />
                ))}
              </ul>
            )}
          </section>
        );
      })}
    </nav>
  );
}

function Entry({ stencil }: { stencil: Stencil }) {
  const modeler = useModeler();
  const isReadOnly = useModelerState(({ editor }) => editor?.isReadOnly);
  // Looked up on use, so that entries needn't re-render when the diagram changes.
  const shapes = () => (isReadOnly ? undefined : modeler.getEditor()?.service(newShapes));
  return (
    <li className="stencil-item-child">
      <button
        type="button"
        className="stencil-item stencilItem"
        aria-disabled={isReadOnly}
        data-stencil={stencil.idWithoutNs}
        title={textOf(stencil.description)}
        onPointerDown={({ nativeEvent }) => nativeEvent.button === 0 && shapes()?.drag(stencil, nativeEvent)}
        onClick={() => shapes()?.add(stencil)}
      >
        <span className="stencil-item-icon">
          <StencilIcon
            name={paletteIcon(stencil, modeler.config.customPaletteJSON)}
            color={stencil.iconColor}
          />
        </span>
        <span className="stencil-item-title">{textOf(stencil.title)}</span>
      </button>
    </li>
  );
}
