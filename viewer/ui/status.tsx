/*
 * Shows what stands in for the pages when a document can't be displayed, and lists failed
 * documents in a dialog. The issue type picks the icon, the default text and the action on offer,
 * while the reason comes from the errors of the active publication. Retry, download and close are
 * dispatched to the store.
 */
import { EyeSlashIcon, FileDashedIcon, FileXIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { sanitizeRichHtml } from "#base/sanitize";
import { isSafeLink } from "#viewer/services";
import {
  app,
  type ContentStatus,
  closeModalVisible,
  content,
  download,
  type IssueType,
  modals,
  retryPublication,
  selectActivePublication,
} from "#viewer/store";
import { Button, DownloadButton } from "./buttons.tsx";
import { useDispatch, useIntl, useSelector } from "./context.ts";
import { ShadowModal } from "./modal.tsx";

export function Spinner() {
  return (
    <div className="qv-progress-container">
      <div id="qv-spinner" className="qv-progress qv-progress--is-spinner">
        <div className="qv-progress__outer">
          <div className="qv-progress__meter" />
        </div>
      </div>
    </div>
  );
}

const issueIcons: Record<IssueType, ReactNode> = {
  documentLoading: <Spinner />,
  documentError: <FileXIcon />,
  noPreview: <EyeSlashIcon />,
  noContent: <FileDashedIcon />,
};

/** Says why no pages show, and offers what can be done about it. */
export function StatusIndicator({ status }: { status: ContentStatus }) {
  const intl = useIntl();
  const { issueType, message } = status;
  // An issue type without an icon here shows nothing at all. `hasOwn` also keeps out inherited
  // names such as "toString".
  if (!Object.hasOwn(issueIcons, issueType)) return null;
  return (
    <div className="qv-ny-status-indicator" role="status">
      <div className="qv-ny-image-status-message">{issueIcons[issueType]}</div>
      <div className="qv-ny-message-container" data-testid="status-message">
        {message ? (
          // biome-ignore lint/security/noDangerouslySetInnerHtml: sanitized
          <div dangerouslySetInnerHTML={{ __html: sanitizeRichHtml(message) }} />
        ) : (
          intl.formatRichMessage(`StatusIndicator.${issueType}`)
        )}
      </div>
      <FailureReason />
      <StatusAction {...status} />
    </div>
  );
}

function FailureReason() {
  // Without an active publication this is undefined, and without errors an empty string; neither
  // leaves an empty paragraph.
  const reason = useSelector((state) => selectActivePublication(state)?.errors.join(" "));
  return reason ? <p className="qv-ny-status-reason">{reason}</p> : null;
}

/**
 * At most one action shows, and the order decides: retry for a missing preview, then the alternate
 * link, then the download.
 */
function StatusAction({ issueType, docInfo }: ContentStatus) {
  const intl = useIntl();
  const dispatch = useDispatch();
  const { allowRetry, allowDownload } = useSelector(app.select);
  const hasSource = useSelector((state) => Boolean(selectActivePublication(state)?.source.url));
  if (issueType === "noPreview" && allowRetry) {
    return (
      <Button onClick={() => dispatch(retryPublication())}>
        {intl.formatMessage("StatusIndicator.retry")}
      </Button>
    );
  }
  // Also ends here for "noPreview" when retrying isn't allowed.
  if (issueType !== "documentError" && issueType !== "noContent") return null;
  if (docInfo?.alternate) {
    const { url, text } = docInfo.alternate;
    // An address that fails the check leaves the text without an `href`, so it can be read but not
    // followed.
    return (
      <a href={isSafeLink(url) ? url : undefined} target="_blank" rel="noreferrer">
        {text}
      </a>
    );
  }
  if (!(allowDownload && hasSource) && !docInfo?.downloadUrl) return null;
  // Without a source, the check above has made sure that `downloadUrl` is set, so the action gets
  // an address. With a source it gets an empty object.
  const file = hasSource ? {} : { url: docInfo?.downloadUrl, fileName: docInfo?.title };
  return <DownloadButton onClick={() => dispatch(download(file))} />;
}

/**
 * The key in the `modals` state under which this dialog opens; whatever opens it must use the same
 * one.
 */
export const failedPublicationModal = "failed-publication-modal";

/** Names the documents that failed while others show. */
export function FailedPublicationModalHost() {
  const intl = useIntl();
  const dispatch = useDispatch();
  const isOpen = useSelector((state) => modals.select(state)[failedPublicationModal]);
  // Selects the whole map and filters while rendering, since a filter in the selector would return
  // a new array on each call.
  const byPid = useSelector((state) => content.select(state).byPid);
  // Has to follow the hooks, which must run in the same order whether the dialog is open or not.
  if (!isOpen) return null;
  return (
    <ShadowModal
      title={intl.formatMessage("FailedPublicationModal.title")}
      actions={<Button onClick={() => dispatch(closeModalVisible())}>{intl.formatMessage("close")}</Button>}
    >
      {Object.values(byPid)
        .filter(({ status }) => status === "Failed")
        .map(({ id, source, errors }) => (
          <p key={id}>
            <b>{source.filenameHint || id}</b> {errors.join(" ")}
          </p>
        ))}
    </ShadowModal>
  );
}

export function EmptyState({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <div className="qv-ny-empty-state">
      {icon}
      <div>{children}</div>
    </div>
  );
}
