export interface QuarrowChoice {
  name: string;
  label: string;
}

/** What to ask the text-mining service for. */
export interface QuarrowTask {
  endpoint: string;
  /** Empty for none. */
  action: string;
  /** The entity set of the action "entities"; "pii" by default. */
  parameter?: string;
  /** Counts only for the endpoints that take one. */
  profile?: string;
}

/** Who offers an action. The library's panel and the steps of automations don't offer the same. */
type Caller = "panel" | "step";

interface QuarrowAction extends QuarrowChoice {
  only?: Caller;
}

const choices = (labels: Record<string, string>): QuarrowChoice[] =>
  Object.entries(labels).map(([name, label]) => ({ name, label }));

export const quarrowEndpoints: (QuarrowChoice & { actions: QuarrowAction[] })[] = [
  {
    name: "classify",
    label: "Classify",
    actions: choices({ tme: "Text Mining", image: "Image", video: "Video" }),
  },
  {
    name: "detect",
    label: "Detect",
    actions: choices({ language: "Detect Language", protection: "Detect Protection" }),
  },
  {
    name: "extract",
    label: "Extract",
    actions: [
      ...choices({ metadata: "Editorial metadata", text: "Text", ocr: "OCR" }),
      { name: "tme", label: "TME", only: "panel" },
      { name: "audio", label: "Speech to text", only: "step" },
      { name: "entities", label: "Entities (select parameter)" },
    ],
  },
  {
    name: "process",
    label: "Process",
    actions: choices({
      "risk-extraction": "Risk Extraction",
      "risk-extraction-full": "Risk Extraction (full)",
    }),
  },
];

const entitySets = choices({
  pii: "All personal information",
  contact: "Contact details",
  financial: "Cards and accounts",
  identity: "Identification numbers and birth dates",
});

export const quarrowActions = (endpoint: string, caller: Caller): QuarrowChoice[] =>
  quarrowEndpoints
    .find(({ name }) => name === endpoint)
    ?.actions.filter(({ only = caller }) => only === caller) ?? [];

/** Empty for the actions that take no parameter. */
export const quarrowParameters = (action: string): QuarrowChoice[] =>
  action === "entities" ? entitySets : [];

export const takesProfile = (endpoint: string): boolean => endpoint === "process" || endpoint === "extract";

/** The task's address below the service's base. */
export function quarrowPath({ endpoint, action, parameter = "pii" }: QuarrowTask): string {
  const isFull = action === "risk-extraction-full";
  const query = new URLSearchParams();
  if (action) query.set("action", isFull ? "risk-extraction" : action);
  if (action === "entities") query.set("entities", parameter);
  if (isFull) query.set("fullTmeResult", "true");
  return `/api/v1/${encodeURIComponent(endpoint)}${action && `?${query}`}`;
}
