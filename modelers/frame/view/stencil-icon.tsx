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
