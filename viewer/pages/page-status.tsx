import { FileXIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { Spinner, useIntl } from "#viewer/ui";

/** Stands in for a page's drawing. It grows and shrinks with the page. */
export function PageStatus({
  status: { issueType },
  children,
}: {
  status: { issueType: "pageLoading" | "pageError" | "markupError" };
  children?: ReactNode;
}) {
  const intl = useIntl();
  return (
    <div className="qv-ny-status-indicator" data-issue={issueType}>
      <div className="qv-ny-image-page-status">
        <div className="qv-ny-page-status-icon">
          {issueType === "pageLoading" ? <Spinner /> : <FileXIcon />}
        </div>
      </div>
      <div className="qv-ny-page-message-container" data-testid="status-message">
        {intl.formatMessage(`PageStatus.${issueType}`)}
      </div>
      {children}
    </div>
  );
}
