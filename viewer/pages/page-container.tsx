/*
 * Frames the page view and decides between pages and a status message. As long as `selectIssue`
 * finds a reason why no pages can show, that reason replaces the pages, the hotspot popover and
 * the page indicator. The viewer's shortcuts are registered here in either case, and the banner
 * stays too.
 */
import { type ReactNode, useEffect, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { classNames } from "#base/class-names";
import { isFinished } from "#viewer/services";
import {
  app,
  type ContentStatus,
  content,
  selectActivePublication,
  selectCurrentPosition,
  selectPageList,
  type ViewerState,
} from "#viewer/store";
import {
  StatusIndicator,
  Stylesheet,
  useIntl,
  useSelector,
  useViewerShortcuts,
  useViewerStore,
} from "#viewer/ui";
import { HotspotPopover } from "./hotspots.tsx";
import styles from "./pages.css?inline";
import { type PageArrangement, PagesView } from "./pages-view.tsx";
import { viewCommands } from "./view-commands.ts";

/** Milliseconds. */
const indicatorTime = 1000;

/** The pages, or the reason why there are none. `banner` stands below them. */
export function PageContainer({
  arrangement,
  banner,
}: {
  arrangement?: PageArrangement;
  banner?: ReactNode;
}) {
  const store = useViewerStore();
  const intl = useIntl();
  const issueType = useSelector(selectIssue);
  const status = useSelector((state) => content.select(state).status);
  // The selector builds a new array each time, so it is compared by its elements to avoid needless
  // renders. `firstPid` is the key of `PagesView`: when another publication comes first, the view
  // is mounted afresh and loses its local state.
  const [pid, firstPid, isIncomplete] = useSelector(
    useShallow((state) => {
      const active = selectActivePublication(state);
      return [active?.id, content.select(state).pids[0], active && !isFinished(active)] as const;
    }),
  );
  useViewerShortcuts(
    Object.fromEntries(Object.entries(viewCommands).map(([name, run]) => [name, () => run(store)])),
  );
  return (
    <div className="qv-ny-flexColumn qv-ny-flexExpandable qv-ny-page-container">
      <Stylesheet css={styles} />
      {issueType ? (
        <div className="qv-ny-status-container qv-ny-NoPages">
          <div className="qv-ny-page-placeholder">
            <StatusIndicator status={pid ? { issueType, docInfo: { pid } } : { ...status, issueType }} />
          </div>
        </div>
      ) : (
        <>
          <PagesView key={firstPid} arrangement={arrangement} />
          <HotspotPopover />
          <PageIndicator />
          {isIncomplete && (
            <div className="qv-ny-banner">{intl.formatMessage("PageContainer.incomplete")}</div>
          )}
        </>
      )}
      {banner}
    </div>
  );
}

/**
 * The order matters. Any page in the list rules out an issue, even if the active publication has
 * failed. A failed publication without pages gives "documentError" after a retry and "noPreview"
 * before one, and any other status counts as loading. Without a publication, the content's own
 * issue applies, if it has one.
 */
function selectIssue(state: ViewerState): ContentStatus["issueType"] | undefined {
  if (selectPageList(state).length > 0) return undefined;
  const publication = selectActivePublication(state);
  if (publication?.status === "Failed") return publication.retried ? "documentError" : "noPreview";
  return publication ? "documentLoading" : (content.select(state).status?.issueType ?? "noContent");
}

/** Shows the page number for a moment after it has changed. */
function PageIndicator() {
  const intl = useIntl();
  const position = useSelector(selectCurrentPosition);
  const totalPages = useSelector((state) => selectPageList(state).length);
  const isLarge = useSelector((state) => app.select(state).size === "L");
  // Undefined while the number shows. It starts with the current position, so the indicator is
  // faded out until the first change.
  const [fadedAt, setFadedAt] = useState<number | undefined>(position);
  // The clean-up runs when the position changes, and it is what makes the number appear. It also
  // stops the old timer: moving to page 2 and 400 ms later to page 3 fades the number 1000 ms
  // after page 3 was reached.
  useEffect(() => {
    const timer = setTimeout(() => setFadedAt(position), indicatorTime);
    return () => {
      clearTimeout(timer);
      setFadedAt(undefined);
    };
  }, [position]);
  return (
    <div
      className={classNames("page-indicator", fadedAt === undefined && !isLarge ? "fade-in" : "fade-out")}
      data-testid="page-indicator"
    >
      <div className="page-indicator-current-page">
        <span className="page-indicator-text" aria-live="polite">
          {intl.formatMessage("PageIndicator.textMessage", { currentPageIndex: position + 1, totalPages })}
        </span>
      </div>
    </div>
  );
}
