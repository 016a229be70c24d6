import { ErrorBanner } from "../controls/error-banner.tsx";
import type { Loaded } from "../use-load.ts";

interface Props {
  readonly load: Loaded<unknown>;
  /** The accessible name of the loading placeholder. */
  readonly loadingText: string;
  /** Precedes the failure's message. */
  readonly failedText: string;
}

/** A placeholder while loading, the message with a retry button after a failure, nothing once ready. */
export function LoadStatus({ load, loadingText, failedText }: Props) {
  if (load.status === "ready") return null;
  if (load.status === "loading") return <div className="loading" role="status" aria-label={loadingText} />;
  return (
    <ErrorBanner text={`${failedText} ${load.reason}`}>
      <button type="button" className="btn btn-secondary" onClick={load.retry}>
        Try again
      </button>
    </ErrorBanner>
  );
}
