import type { GlyphName } from "../icons/glyphs.ts";
import { Icon } from "../icons/icon.tsx";

interface Props {
  readonly label: string;
  readonly isDisabled?: boolean;
  readonly icon: GlyphName;
  onClick(): void;
}

/** Uses `aria-disabled`, so it keeps the focus when its own click disables it. */
export const IconButton = ({ label, icon, isDisabled = false, onClick }: Props) => (
  <button
    type="button"
    className="icon-button"
    aria-label={label}
    aria-disabled={isDisabled}
    data-tooltip={label}
    onClick={() => !isDisabled && onClick()}
  >
    <Icon name={icon} />
  </button>
);
