import { classNames } from "#base/class-names";
import type { GlyphName } from "#modelers/icons";

interface Props {
  readonly name: GlyphName;
  readonly id?: string;
  readonly className?: string | undefined;
}

/** A decorative glyph. Its size is the `font-size` of `.qv-icons`. */
export const Icon = ({ name, id, className }: Props) => (
  <i id={id} className={classNames("qv-icons", `qv-icon-${name}`, className)} aria-hidden="true" />
);
