import { Alert, Box, Button, styled } from "@mui/material";
import { PlayIcon, PlusIcon } from "@phosphor-icons/react";
import { create } from "zustand";
import type { Result } from "#base/result";
import { useAppContext } from "#shell/context";
import { CodeEditor } from "#shell/json";
import { openTab, useNavigation } from "#shell/perspective";
import { tokens } from "#shell/theme";
import {
  BusyButton,
  ConfirmationDialog,
  DialogFrame,
  guardSession,
  openDialog,
  useBusyKeys,
} from "#shell/widgets";
import { FieldDialog } from "./field-dialog.tsx";
import {
  addToQuery,
  dataSourcePath,
  type FieldKind,
  newQuery,
  parseQuery,
  type QueryField,
  sampleQuery,
} from "./headless-query.ts";
import { ReportingItemPicker } from "./item-picker.tsx";
import { QueryResult } from "./query-result.tsx";
import { createVisualization, runHeadlessQuery } from "./requests.ts";
import { showItem } from "./viewer-frame.tsx";

const Frame = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplate: "auto minmax(0, 1fr) / minmax(0, 2fr) minmax(0, 3fr)",
  flex: 1,
  minWidth: 0,
  "& > .bar": {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "center",
    gridColumn: "1 / -1",
    gap: 8,
    minHeight: tokens.height.bar,
    padding: "6px 16px",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& > .query": { padding: "8px 0", overflow: "auto", borderRight: `1px solid ${theme.vars.palette.line}` },
  "& > section": { padding: 16, overflow: "auto" },
  "& .hint": { margin: 0, color: theme.vars.palette.soft },
}));

interface Query {
  text: string;
  /** What came of a query last, which shows as long as that is still the text. */
  outcome?: { of: string; result: Result<unknown> };
}

/** The query and its outcome stay while other screens are open. */
const useQuery = create<Query>(() => ({ text: sampleQuery }));

let release: (() => void) | undefined;

// The query outlasts the screen, but not the session.
useQuery.subscribe(({ text }) => {
  release?.();
  release = text === sampleQuery ? undefined : guardSession("Changes to the headless query");
});

const replaceQuery = (text: string): void => useQuery.setState({ text });

const showOutcome = (of: string, result: Result<unknown>): void =>
  useQuery.setState({ outcome: { of, result } });

const viewers = [
  { kind: "report", catalog: "reports", tab: "bir_reports" },
  { kind: "dashboard", catalog: "dashboards", tab: "bir_dashboards" },
] as const;

const fieldKinds = [
  ["column", "Column"],
  ["row", "Row"],
  ["measure", "Measure"],
] as const;

/** Sends a query, unless it isn't YAML. */
async function send<Data>(
  text: string,
  post: (text: string) => Promise<Result<Data>>,
): Promise<Result<Data>> {
  useQuery.setState({ outcome: undefined });
  const query = parseQuery(text);
  return query.ok ? post(text) : query;
}

async function run(): Promise<void> {
  const { text } = useQuery.getState();
  showOutcome(text, await send(text, runHeadlessQuery));
}

async function visualize({ kind, catalog }: (typeof viewers)[number], tabId: number): Promise<void> {
  const { text } = useQuery.getState();
  const created = await send(text, createVisualization);
  if (!created.ok) return showOutcome(text, created);
  console.log(`Created ${kind} ${created.data.name}`);
  showItem(catalog, created.data);
  // Someone who has left meanwhile finds it there later.
  if (useNavigation.getState().current === "bir") openTab(tabId);
}

const pickDataSource = (): void =>
  openDialog((close) => (
    <DialogFrame open title="Start a query with a data source" hasEntries={false} onClose={close}>
      <p>The new query replaces the present one.</p>
      <Box sx={{ display: "flex", height: 320 }}>
        <ReportingItemPicker
          selectType="datamodels"
          outSelected={(model) => {
            replaceQuery(newQuery(model));
            close();
          }}
        />
      </Box>
    </DialogFrame>
  ));

function offerSample(): void {
  openDialog((close) => (
    <ConfirmationDialog
      dialogOpen
      title="Replace the query"
      buttonCaption="Replace"
      onDialogClose={(isConfirmed) => {
        if (isConfirmed) replaceQuery(sampleQuery);
        close();
      }}
    >
      <p>The sample query replaces the present one.</p>
    </ConfirmationDialog>
  ));
}

function pickField(kind: FieldKind): void {
  const { text } = useQuery.getState();
  const add = (field: QueryField) => {
    const added = addToQuery(text, kind, field);
    if (added.ok) replaceQuery(added.data);
    else showOutcome(text, added);
  };
  const path = dataSourcePath(text);
  if (path.ok)
    openDialog((close) => <FieldDialog kind={kind} path={path.data} onAdd={add} onClose={close} />);
  else showOutcome(text, path);
}

/** A query to the service's headless interface, as YAML, beside its result. */
export default function HeadlessQueryView() {
  const { text, outcome } = useQuery();
  const result = outcome?.of === text ? outcome.result : undefined;
  const tabs = useAppContext(({ config }) => config.bir.tabs);
  const busy = useBusyKeys();
  const isBusy = ["refreshList", ...viewers.map(({ kind }) => kind)].some(busy.has);
  return (
    <Frame>
      <div className="bar">
        <BusyButton
          variant="contained"
          color="primary"
          startIcon={<PlayIcon size={16} />}
          busy={busy.has("refreshList")}
          disabled={isBusy}
          onClick={() => busy.during("refreshList", run)}
        >
          Run query
        </BusyButton>
        <Button onClick={pickDataSource}>Data source</Button>
        {fieldKinds.map(([kind, label]) => (
          <Button
            key={kind}
            aria-label={`Add ${kind}`}
            startIcon={<PlusIcon size={16} />}
            onClick={() => pickField(kind)}
          >
            {label}
          </Button>
        ))}
        <Button sx={{ mr: "auto" }} disabled={text === sampleQuery} onClick={offerSample}>
          Sample query
        </Button>
        {viewers.map((viewer) => {
          const tab = tabs.find(({ name, visible, enabled }) => name === viewer.tab && visible && enabled);
          return (
            tab && (
              <BusyButton
                key={viewer.kind}
                busy={busy.has(viewer.kind)}
                disabled={isBusy}
                onClick={() => busy.during(viewer.kind, () => visualize(viewer, tab.id))}
              >
                Create {viewer.kind}
              </BusyButton>
            )
          );
        })}
      </div>
      <div className="query">
        <CodeEditor label="Query" isJson={false} value={text} onChange={replaceQuery} />
      </div>
      <section aria-label="Result">
        {!result && !isBusy && <p className="hint">Run the query to see its result.</p>}
        {result?.ok === false && <Alert severity="error">{result.reason}</Alert>}
        {result?.ok && <QueryResult answer={result.data} />}
      </section>
    </Frame>
  );
}
