import { type CSSProperties, type MouseEvent, type ReactNode, type Ref, useRef } from "react";
import { classNames } from "#base/class-names";
import { useIntl } from "./context.ts";
import { useFocusReturn } from "./hooks.ts";
import { Tooltip } from "./tooltip.tsx";

interface ActionButtonProps {
  icon: ReactNode;
  onClick(event: MouseEvent): void;
  tooltip: string;
  shortcut?: string;
  arialabel?: string;
  style?: CSSProperties;
  disabled?: boolean;
  /** For a button that stays pressed: whether it is. */
  emphasis?: boolean;
  ref?: Ref<HTMLButtonElement>;
}

/** A disabled button keeps its place in the focus order and its tooltip, but ignores clicks. */
function ToolButton({ className, ...props }: ActionButtonProps & { className: string }) {
  const { icon, onClick, tooltip, shortcut, arialabel, style, disabled, emphasis, ref } = props;
  return (
    <Tooltip tooltip={tooltip} shortcut={shortcut}>
      <button
        ref={ref}
        type="button"
        style={style}
        className={classNames(className, disabled && "qv-disabled", emphasis && "qv-emphasis")}
        aria-label={arialabel ?? tooltip}
        aria-disabled={disabled}
        aria-pressed={emphasis}
        data-testid={tooltip}
        onClick={disabled ? undefined : onClick}
      >
        {icon}
      </button>
    </Tooltip>
  );
}

export const ActionButton = (props: ActionButtonProps) => <ToolButton {...props} className="action-button" />;

/** The smaller one, for use inside fields and rows. */
export const IconButton = (props: ActionButtonProps) => <ToolButton {...props} className="icon-button" />;

interface ButtonProps {
  children: ReactNode;
  onClick(): void;
  primary?: boolean;
  disabled?: boolean;
}

/** Disabled, it keeps the focus as well: elsewhere in the viewer, keys turn pages and delete markups. */
export function Button({ children, onClick, primary = true, disabled }: ButtonProps) {
  const className = primary ? "qv-ny-primary-button" : "qv-ny-secondary-button";
  const button = useRef<HTMLButtonElement>(null);
  useFocusReturn(button);
  return (
    <button
      ref={button}
      type="button"
      className={className}
      aria-disabled={disabled}
      onClick={disabled ? undefined : () => onClick()}
    >
      {children}
    </button>
  );
}

export function DownloadButton({ onClick }: { onClick(): void }) {
  return <Button onClick={onClick}>{useIntl().formatMessage("DownloadButton.download")}</Button>;
}

export function MenuItem({ title, onClick }: { title: string; onClick(): void }) {
  return (
    <button
      type="button"
      role="menuitem"
      className="menu-item-option"
      data-testid={`${title}-menu-item`}
      onClick={() => onClick()}
    >
      <span className="menu-item-text">{title}</span>
    </button>
  );
}
