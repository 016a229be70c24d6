import { styled } from "@mui/material";
import { MagnifyingGlassIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { keysText } from "#base/keys";
import { useContentChange } from "#content/objects";
import { ListTable, reportWrongEntry } from "#shell/widgets";
import { WithDetails } from "../details/with-details.tsx";
import { useRowActions } from "../library/row-actions.ts";
import { FacetPanel } from "./facet-panel.tsx";
import { useFullText } from "./full-text.ts";
import { QueryPanel } from "./query-panel.tsx";
import { areChosen, resultColumns } from "./result-columns.tsx";
import { results, runSearch } from "./results.ts";
import { ResultsBar } from "./results-bar.tsx";
import { openSavedSearch } from "./saved-search.ts";
import { searchActions } from "./search-actions.tsx";
import { takeLinkedSearch } from "./search-link.ts";
import { useShownSearch } from "./search-store.ts";
import { showInFolder } from "./show-in-folder.ts";

const Screen = styled("div")({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  containerType: "inline-size",
  "& .found": { display: "flex", flex: 1, minHeight: 0 },
  // Beside an object's details the list alone is left. On a phone, the conditions stay while none are open.
  "@container (width < 400px)": { "& aside, *:has(> aside) > * > & > form": { display: "none" } },
  // While the conditions stand above in full, the list needn't repeat them.
  "&[data-building=true] .found > section > div:has(> .MuiChip-root)": { display: "none" },
});

/** Builds a search, and shows what it finds. */
export default function CustomSearch() {
  useContentChange(results.reload);
  useEffect(() => {
    const id = takeLinkedSearch();
    if (id) void openSavedSearch(id);
  }, []);
  // Selects only what the table needs, so that typing in a condition doesn't rerender it.
  const columns = useShownSearch(({ headCells }) => headCells);
  const ftSearch = useShownSearch((search) => search.ftSearch);
  const wasRun = results.useState(({ scope }) => scope.category !== "");
  const hasIndex = useFullText(({ enabled }) => enabled);
  const rowActions = useRowActions();
  const [building, setBuilding] = useState(true);
  const screen = useRef<HTMLDivElement>(null);
  // A condition with half a date or a wrong number counts as one without a value, which is left out.
  const whenWhole = (run: () => unknown) => () =>
    reportWrongEntry(screen.current?.querySelectorAll("input") ?? []) ? undefined : run();
  const press = (event: KeyboardEvent) => {
    const isOwn = event.currentTarget.contains(event.target as Node);
    if (!isOwn || event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    event.stopPropagation();
    whenWhole(runSearch)();
  };
  return (
    <WithDetails list={results}>
      <Screen ref={screen} onKeyDownCapture={press} data-building={building}>
        {building && <QueryPanel />}
        <div className="found">
          {ftSearch && wasRun && <FacetPanel />}
          <ListTable
            list={results}
            headCells={resultColumns(columns, ftSearch)}
            keepsColumns={areChosen(columns)}
            actions={[...searchActions(hasIndex, whenWhole), showInFolder, ...rowActions]}
            icon={MagnifyingGlassIcon}
            names={{ one: "object", many: "objects" }}
            emptyTitle={wasRun ? "No object matches the conditions" : "No results yet"}
            emptyHint={
              wasRun
                ? "Change or remove a condition, then search again."
                : `Enter a condition, then press ${keysText("mod+Enter")}.`
            }
            toolbar={<ResultsBar building={building} onBuild={setBuilding} />}
          />
        </div>
      </Screen>
    </WithDetails>
  );
}
