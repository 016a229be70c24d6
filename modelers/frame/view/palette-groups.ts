import { readRecord, readText } from "#base/json";
import type { Stencil, StencilSet } from "#diagram/core";
import type { StencilSetJson } from "#diagram/stencilsets";

export interface PaletteGroup {
  readonly name: string;
  readonly stencils: readonly Stencil[];
}

/** The groups in stencil-set order, without the root stencil. */
export function paletteGroups({ stencils, root }: StencilSet): PaletteGroup[] {
  const entries = stencils.filter((stencil) => stencil !== root);
  const names = new Set(entries.flatMap(({ groups }) => groups));
  return Array.from(names, (name) => ({
    name,
    stencils: entries.filter(({ groups }) => groups.includes(name)),
  }));
}

/** A stencil of a host's set shows the image at `customIconPath` if it also has a `customIconId`. */
export function paletteIcon(stencil: Stencil, customPalette: StencilSetJson | undefined): string | undefined {
  const json = readRecord(customPalette?.stencils.find(({ id }) => id === stencil.idWithoutNs));
  return (json.customIconId ? readText(json.customIconPath) : "") || stencil.icon;
}
