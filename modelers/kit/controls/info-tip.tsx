import { useState } from "react";
import { Icon } from "../icons/icon.tsx";

interface Props {
  /** Always shown. */
  readonly summary: string;
  readonly tip: string;
}

/** A line of explanation in a dialog, with a button that shows more until it loses the focus. */
export function InfoTip({ summary, tip }: Props) {
  const [showTip, setShowTip] = useState(false);
  return (
    <div className="info-tip">
      <p>{summary}</p>
      <button
        type="button"
        className="icon-button"
        aria-label="More information"
        aria-expanded={showTip}
        onClick={() => setShowTip(!showTip)}
        onBlur={() => setShowTip(false)}
      >
        <Icon name="icon_information" />
      </button>
      <div role="status">{showTip && <p className="qv-tooltip info-tooltip">{tip}</p>}</div>
    </div>
  );
}
