import type { Stencil, StencilSet } from "#diagram/core";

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
