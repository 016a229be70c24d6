import { type PointerEvent, useState } from "react";
import { flushSync } from "react-dom";
import { classNames } from "#base/class-names";
import { textOf } from "#diagram/stencilsets";
import { useModeler, useModelerState } from "../modeler-context.ts";
import { Palette } from "./palette.tsx";
import { type PaletteGroup, paletteGroups } from "./palette-groups.ts";
import { ProcessNavigator } from "./process-navigator.tsx";
import { StencilIcon } from "./stencil-icon.tsx";

/** Dragging the palette to this width in pixels, or less, collapses it. */
const collapseWidth = 60;
/** Pixels from the pointer to the palette's edge during a drag. */
const dragbarOffset = 2;

interface Props {
  readonly isOpen: boolean;
  /** Whether the closed palette is a strip of group icons; otherwise nothing is left of it. */
  readonly hasStrip: boolean;
  onToggle(isOpen: boolean): void;
}

/** The palette with the navigator below it. */
export function PaletteSection({ isOpen, hasStrip, onToggle }: Props) {
  const modeler = useModeler();
  const { kind } = modeler;
  // A new editor may come with another stencil set.
  const stencilSet = useModelerState(() => modeler.stencilSet);
  const groups = paletteGroups(stencilSet);
  const [openGroup, setOpenGroup] = useState<string | undefined>(() => largestGroup(groups));
  const [width, setWidth] = useState<number>();
  // It opens in its usual width.
  if (!isOpen && width !== undefined) setWidth(undefined);
  const showsStrip = !isOpen && hasStrip;
  const iconOf = (name: string) =>
    kind.groupIcons[name] ?? groups.find((group) => group.name === name)?.stencils[0]?.icon;

  const resize = (event: PointerEvent<HTMLElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const left = event.currentTarget.parentElement?.getBoundingClientRect().left ?? 0;
    // At once, because `endResize` can follow before the next render.
    flushSync(() => setWidth(event.clientX - left + dragbarOffset));
  };
  const endResize = () => {
    if (width !== undefined && width <= collapseWidth) onToggle(false);
  };
  return (
    <>
      <div
        id="paletteSectionOpen"
        className={classNames("palette-section-collapse", !showsStrip && "hidden")}
      >
        {showsStrip &&
          groups.map(({ name }) => (
            <button
              key={name}
              type="button"
              className="stencil_shortMenu_icons"
              aria-label={textOf(name)}
              data-tooltip={textOf(name)}
              onClick={() => {
                flushSync(() => {
                  setOpenGroup(name);
                  onToggle(true);
                });
                // This button is gone; the open group's header takes the focus.
                modeler.root.querySelector<HTMLElement>(".stencil-group-expand")?.focus();
              }}
            >
              <StencilIcon name={iconOf(name)} />
            </button>
          ))}
      </div>
      <div id="paletteHelpWrapper" className={isOpen ? undefined : "close"} style={{ width }}>
        <Palette groups={groups} openGroup={openGroup} iconOf={iconOf} onOpenGroup={setOpenGroup} />
        <ProcessNavigator />
        <div
          id="stencilDragbar"
          className={isOpen ? undefined : "hidden"}
          onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
          onPointerMove={resize}
          onPointerUp={endResize}
        />
      </div>
    </>
  );
}

/** The group that is open at first. */
const largestGroup = (groups: readonly PaletteGroup[]) =>
  groups.toSorted((a, b) => b.stencils.length - a.stencils.length)[0]?.name;
