/** The colors of figures, as people know them from the modeler. */
export const paint = {
  paper: "#FFFFFF",
  lane: "#FFFFFF",
  laneHead: "#EDF1F5",
  laneLine: "#C4CDD6",
  task: "#FFFFFF",
  taskLine: "#74828F",
  label: "#17212B",
  note: "#4D5A67",
  flow: "#55636F",
  start: "#E2F3E9",
  startLine: "#2B8052",
  end: "#FCEAE8",
  endLine: "#BC2A22",
  event: "#FFF3D6",
  eventLine: "#97690A",
};

/** The state of a step in an instance. */
export type Mark = "passed" | "current" | "failed";

export const marks: Record<Mark, { line: string; fill: string }> = {
  passed: { line: "#66BB6A", fill: "#F3FAF3" },
  current: { line: "#42A5F5", fill: "#E3F2FD" },
  failed: { line: "#BC2A22", fill: "#FCEAE8" },
};
