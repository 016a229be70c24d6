/*
 * Renders one table setup five times, each over a list whose `load` has a single fixed outcome:
 * rows, a promise that never settles, an empty result, an empty result under filters, or a
 * failure. The lists are created once at module level, so they outlive the renders of
 * `ListStates`. The tables share head cells, actions and the state of one switch, so what differs
 * between them comes from the list passed in.
 */
import { Box, Typography } from "@mui/material";
import {
  ArrowSquareOutIcon,
  BracketsCurlyIcon,
  BugBeetleIcon,
  CodeIcon,
  FlowArrowIcon,
  FolderOpenIcon,
  PlayIcon,
  PlusIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import { failure, success } from "#base/result";
import {
  createList,
  type HeadCell,
  LabelledSwitch,
  type ListAction,
  type ListOptions,
  ListTable,
} from "../index.ts";

interface Model {
  id: string;
  name: string;
  key: string;
  version: number;
  category: string;
  deploymentSpace: string;
}

/**
 * `as const` keeps each row a tuple, so `map` sees `version` as a number and the rest as strings;
 * plain arrays would widen every element to `string | number` and no longer fit `Model`. The key
 * doubles as `id`, so two rows with the same key would also share an id.
 */
const models: Model[] = [
  ["Claim intake", "nw-claim-intake", 14, "Claims", "TENANT"] as const,
  ["Damage photos", "nw-damage-photos", 3, "Claims", "SUBSCRIPTION"] as const,
  ["Fraud check", "nw-fraud-check", 8, "Claims", "TENANT"] as const,
  ["Payout", "nw-payout", 6, "Finance", "TENANT"] as const,
  ["Policy renewal", "nw-policy-renewal", 21, "Policies", "TENANT"] as const,
  ["Recourse", "nw-recourse", 2, "Finance", "SUBSCRIPTION"] as const,
].map(([name, key, version, category, deploymentSpace]) => ({
  id: key,
  name,
  key,
  version,
  category,
  deploymentSpace,
}));

const headCells: HeadCell<Model>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterOperators: ["eq", "like"] },
  { id: "key", label: "Key", code: true, sorting: true, filter: true, filterOperators: ["eq", "like"] },
  { id: "version", label: "Version", numeric: true },
  { id: "category", label: "Category", filter: true, filterOperators: ["eq"] },
  { id: "deploymentSpace", label: "Deployment space", code: true },
];

/**
 * Each action below runs this. It resolves after 1500 ms and touches no data, so even "Delete
 * version" leaves the rows as they are.
 */
const pause = () => new Promise((resolve) => setTimeout(resolve, 1500));

const actions: ListAction<Model>[] = [
  { id: "importJson", label: "Import JSON", icon: BracketsCurlyIcon, place: "toolbar", run: pause },
  {
    id: "importFiles",
    label: "Import from files...",
    icon: FolderOpenIcon,
    place: "toolbar",
    tone: "success",
    run: pause,
  },
  { id: "debugScript", label: "Debug script", icon: CodeIcon, place: "toolbar", run: pause },
  { id: "debugInstance", label: "Debug running instance", icon: BugBeetleIcon, place: "toolbar", run: pause },
  { id: "addNew", label: "Add new", icon: PlusIcon, place: "toolbar", tone: "main", run: pause },
  { id: "modelerView", label: "Open", icon: ArrowSquareOutIcon, place: "row", opens: true, run: pause },
  { id: "debugView", label: "Debug", icon: BugBeetleIcon, place: "row", run: pause },
  { id: "modelJson", label: "JSON", icon: BracketsCurlyIcon, place: "row", run: pause },
  { id: "initiateModel", label: "Start", icon: PlayIcon, place: "row", run: pause },
  { id: "deleteModel", label: "Delete version", icon: TrashIcon, place: "row", key: "Delete", run: pause },
  { id: "deleteAllModel", label: "Delete all versions", icon: TrashIcon, place: "menu", run: pause },
];

const list = (options: ListOptions<Model, undefined>) => createList<Model>(options);

/**
 * `total` is written by hand and has to agree with the six entries of `models`, so change both
 * together.
 */
const withRows = list({ load: async () => success({ rows: models, total: 6 }) });
/**
 * Neither resolves nor rejects, so this load never ends.
 */
const loading = list({ load: () => new Promise(() => {}) });
const empty = list({ load: async () => success({ rows: [], total: 0 }) });
/**
 * The result is the same as for `empty`; the filters alone tell the two apart. They use operators
 * that `headCells` lists for these columns: `like` for the name, `eq` for the key.
 */
const unmatched = list({
  filters: [
    { column: "name", operator: "like", filter: "intake" },
    { column: "key", operator: "eq", filter: "nw-payout" },
  ],
  load: async () => success({ rows: [], total: 0 }),
});
/**
 * The failure is a returned result, not a thrown error, so the promise itself resolves.
 */
const failed = list({ load: async () => failure("Request failed with status code 503") });

const Frame = ({ title, height, children }: { title: string; height: number; children: ReactNode }) => (
  <section>
    <Typography sx={{ color: "soft" }}>{title}</Typography>
    <Box
      sx={{ height, border: 1, borderColor: "line", borderRadius: 2, overflow: "hidden", bgcolor: "surface" }}
    >
      {children}
    </Box>
  </section>
);

/** Every state of a list at once. */
export function ListStates() {
  // Held above the tables, so flipping the switch in one flips it in all five. No `load` reads it,
  // so the rows stay the same.
  const [currentOnly, setCurrentOnly] = useState(false);
  // Called as a plain function, not used as a component: a component defined in here would be a
  // new type on each render, and React would mount its table afresh every time.
  const table = (shown: typeof withRows) => (
    <ListTable
      list={shown}
      headCells={headCells}
      actions={actions}
      names={{ one: "process model", many: "process models" }}
      icon={FlowArrowIcon}
      toolbar={
        <LabelledSwitch
          value={currentOnly}
          setValue={setCurrentOnly}
          labelText="Show current subscription models only"
        />
      }
      emptyHint="Add one, or import it from a file."
    />
  );
  // The first frame spans both columns, and the other four fill two rows of two.
  return (
    <Box
      sx={{
        display: "grid",
        gridTemplateColumns: "1fr 1fr",
        gap: 4,
        "& > :first-of-type": { gridColumn: "span 2" },
      }}
    >
      <Frame title="With rows" height={290}>
        {table(withRows)}
      </Frame>
      <Frame title="Loading" height={284}>
        {table(loading)}
      </Frame>
      <Frame title="Empty" height={284}>
        {table(empty)}
      </Frame>
      <Frame title="Nothing matches" height={284}>
        {table(unmatched)}
      </Frame>
      <Frame title="Failed" height={284}>
        {table(failed)}
      </Frame>
    </Box>
  );
}
