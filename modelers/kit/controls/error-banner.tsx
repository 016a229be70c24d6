import type { ReactNode } from "react";
import { classNames } from "#base/class-names";
import { Icon } from "../icons/icon.tsx";

interface Props {
  /** Line breaks are kept. */
  readonly text: string;
  /** An extra class for hosts' stylesheets. The icon and the text get it with "-icon" and "-text" appended. */
  readonly className?: string;
  /** Buttons after the text. */
  readonly children?: ReactNode;
}

/** An error message inside a dialog. */
export const ErrorBanner = ({ text, className, children }: Props) => (
  <div className={classNames("error-layout", className)} role="alert">
    <Icon name="notification_error_message" className={className && `${className}-icon`} />
    <p className={className && `${className}-text`}>{text}</p>
    {children}
  </div>
);
