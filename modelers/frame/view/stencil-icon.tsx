import { classNames } from "#base/class-names";

interface Props {
  /** A glyph name, or an image URL in a host's stencil set. */
  readonly name: string | undefined;
  readonly className?: string;
  readonly color?: string | undefined;
}

export const StencilIcon = ({ name = "default", className, color }: Props) =>
  /[/.]/.test(name) ? (
    <img
      className={classNames("stencil-item-list-icon stencil_subitem-image", className)}
      src={name}
      alt=""
    />
  ) : (
    <i
      className={classNames("qv-icons", `qv-icon-${name}`, className)}
      style={{ color }}
      aria-hidden="true"
    />
  );
