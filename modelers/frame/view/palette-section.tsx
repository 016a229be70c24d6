import { type CSSProperties, type PointerEvent, useState } from "react";
import { useModeler } from "./modeler-context.ts";
import { Palette } from "./palette.tsx";
import { type PaletteGroup, paletteGroups } from "./palette-groups.ts";
import { ProcessNavigator } from "./process-navigator.tsx";
import { StencilIcon } from "./stencil-icon.tsx";

/** Pulled narrower than this, in pixels, the palette folds up. */
const leastWidth = 60;

interface Props {
  readonly isOpen: boolean;
  onToggle(isOpen: boolean): void;
}

/** The palette with the navigator below, or a strip of icons in their place. */
export function PaletteSection({ isOpen, onToggle }: Props) {
  const { stencilSet, kind } = useModeler();
  const groups = paletteGroups(stencilSet);
  const [openGroup, setOpenGroup] = useState<string | undefined>(() => largest(groups));
  const [width, setWidth] = useState<number>();
  const iconOf = (name: string) =>
    kind.groupIcons[name] ?? groups.find((group) => group.name === name)?.stencils[0]?.icon;

  if (!isOpen) {
    return (
      <div id="paletteSectionOpen" className="palette-section-collapse">
        {groups.map(({ name }) => (
          <button
            key={name}
            type="button"
            className="stencil_shortMenu_icons"
            aria-label={name}
            data-hint={name}
            onClick={() => {
              setOpenGroup(name);
              onToggle(true);
            }}
          >
            <StencilIcon name={iconOf(name)} />
          </button>
        ))}
      </div>
    );
  }

  const drag = (event: PointerEvent<HTMLElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const left = event.currentTarget.parentElement?.getBoundingClientRect().left ?? 0;
    setWidth(event.clientX - left);
  };
  const drop = () => {
    if (width === undefined || width > leastWidth) return;
    setWidth(undefined);
    onToggle(false);
  };
  return (
    <div
      id="paletteHelpWrapper"
      style={width === undefined ? undefined : ({ width } satisfies CSSProperties)}
    >
      <Palette groups={groups} openGroup={openGroup} iconOf={iconOf} onOpenGroup={setOpenGroup} />
      <ProcessNavigator />
      <div
        id="stencilDragbar"
        onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
        onPointerMove={drag}
        onPointerUp={drop}
      />
    </div>
  );
}

/** Most of what users draw comes from there. */
const largest = (groups: readonly PaletteGroup[]) =>
  groups.toSorted((a, b) => b.stencils.length - a.stencils.length)[0]?.name;
