import { classNames } from "#base/class-names";
import type { GlyphName } from "#modelers/icons";
import { Icon } from "../icons/icon.tsx";

interface Props {
  readonly label: string;
  readonly isDisabled?: boolean;
  readonly icon: GlyphName;
  /** Added for hosts' stylesheets. */
  readonly className?: string | undefined;
  onClick(): void;
}

/** Uses `aria-disabled`, so it keeps the focus when its own click disables it. */
export const IconButton = ({ label, icon, className, isDisabled = false, onClick }: Props) => (
  <button
    type="button"
    className={classNames("icon-button", className)}
    aria-label={label}
    aria-disabled={isDisabled}
    data-tooltip={label}
    onClick={() => !isDisabled && onClick()}
  >
    <Icon name={icon} />
  </button>
);
