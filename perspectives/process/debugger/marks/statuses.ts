import type { ActivityStatus } from "#perspectives/process/debugger/run";

export interface StatusIcon {
  /** Path data in a box of 24 by 24, to be filled by the even-odd rule. */
  d: string;
  fill: string;
}

/** A circle with the radius 10 around 12, 12. */
export const disc = "M12 2C6.47 2 2 6.47 2 12s4.47 10 10 10 10-4.47 10-10S17.53 2 12 2";

const [blue, green, orange, red] = ["#42A5F5", "#66BB6A", "#FFA726", "#E53935"];
const check = "M10 17l-5-5 1.4-1.4L10 14.2l7.6-7.6L19 8z";
const dot = (x: number) => `M${x} 10.5a1.5 1.5 0 1 0 0 3 1.5 1.5 0 1 0 0-3`;
const ring = "M12 7a5 5 0 1 0 0 10 5 5 0 1 0 0-10";
const icon = (cutOut: string, fill: string): StatusIcon => ({ d: disc + cutOut, fill });

export const statusIcons: Partial<Record<ActivityStatus, StatusIcon>> = {
  done: icon("M7 11h6V8l5 4-5 4v-3H7z", blue),
  end: icon(ring, red),
  error: icon("M11 6h2v8h-2zM11 16h2v2h-2z", red),
  event: icon("M13 5l-5 8h3.5L11 19l5-8h-3.5z", blue),
  pending: icon([7, 12, 17].map(dot).join(""), blue),
  running: icon("M9.5 7.5v9l7-4.5z", blue),
  skip: icon("M8 8v8l6-4zM14.5 8h2v8h-2z", blue),
  start: icon(ring, green),
  success: icon(check, green),
  task: icon("M12 6a3 3 0 1 0 0 6 3 3 0 1 0 0-6M7 17c0-5 10-5 10 0z", blue),
  wait: icon("M9 8h2v8H9zM13 8h2v8h-2z", orange),
};
