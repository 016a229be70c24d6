import type { ReactNode } from "react";

interface Props {
  /** Line breaks are kept. */
  readonly text: string;
  /** Buttons after the text. */
  readonly children?: ReactNode;
}

/** An error message inside a dialog. */
export const ErrorBanner = ({ text, children }: Props) => (
  <div className="error-layout" role="alert">
    <p>{text}</p>
    {children}
  </div>
);
