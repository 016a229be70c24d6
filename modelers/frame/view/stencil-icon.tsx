import { type IconName, icons } from "#diagram/stencilsets";

interface Props {
  /** A glyph name, or an image URL in a host's stencil set. */
  readonly name: string | undefined;
  readonly color?: string | undefined;
}

export const StencilIcon = ({ name = "default", color }: Props) =>
  /[/.]/.test(name) ? (
    <img className="stencil-item-list-icon stencil_subitem-image" src={name} alt="" />
  ) : (
    <i className={`qv-icons qv-icon-${name}`} style={{ color }} aria-hidden="true" />
  );

/** The glyphs of the built-in stencil sets, as SVG documents. */
export const stencilGlyphs = Object.fromEntries(
  Object.entries(icons).map(([name, path]) => [
    name,
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256"><path d="${path}"/></svg>`,
  ]),
) as Record<IconName, string>;
