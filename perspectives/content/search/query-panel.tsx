/*
 * Forms the upper part of the search: type, folder, versions, full text and conditions. The
 * controls write to the shared search as they are changed, and submitting the form runs it. The
 * types and the attributes of the chosen type are loaded here, and each load has its own status
 * line.
 */
import { FormControlLabel, Switch, styled } from "@mui/material";
import { type FormEvent, useEffect } from "react";
import { ObjectIcon } from "#content/objects";
import { tokens } from "#shell/theme";
import { Choice, LoadStatus, useLoad } from "#shell/widgets";
import { Combobox } from "./combobox.tsx";
import { Conditions } from "./conditions.tsx";
import { FolderScope } from "./folder-scope.tsx";
import { readFullText, useFullText } from "./full-text.ts";
import { switchLanguage } from "./full-text-search.ts";
import { runSearch } from "./results.ts";
import { loadSearchAttributes, useUsedTraits } from "./search-attributes.ts";
import { changeSearch, useShownSearch } from "./search-store.ts";
import { loadTypeChoices, type TypeChoice } from "./type-choices.ts";

/**
 * The form can be focused by code, as when a condition is removed, and shows no outline then. The
 * left margin of 52 px for the add field is the 44 px of the word and the gap of 8 px, so it
 * aligns with the fields above.
 */
const Panel = styled("form")(({ theme }) => ({
  flex: "none",
  maxHeight: "50%",
  overflow: "auto",
  padding: "8px 12px 0",
  outline: "none",
  "& .line": { display: "flex", flexWrap: "wrap", alignItems: "center", gap: 8, marginBottom: 4 },
  "& .word": { flex: "none", width: 44, textAlign: "right", color: theme.vars.palette.soft },
  "& .type": { flex: "0 1 240px", minWidth: 140 },
  "& .versions": { width: 140 },
  "& .folder": { maxWidth: 240 },
  "& .folder .name": { overflow: "hidden", textOverflow: "ellipsis" },
  "& .add": { width: 200, margin: "4px 0 0 52px" },
  "& .MuiFormControlLabel-root": { margin: "0 8px 0 0", gap: 4, height: tokens.height.control },
}));

/**
 * The search holds a boolean instead: latest is true for the first choice and false for the
 * second.
 */
const versions = [
  { val: "latest", label: "Latest versions" },
  { val: "all", label: "All versions" },
];

/**
 * These three stand outside the component, so the Combobox gets the same functions on each render.
 */
const nameOf = ({ name }: TypeChoice): string => name;
const labelOf = ({ label }: TypeChoice): string => label;
const categoryOf = ({ category }: TypeChoice): string => category;

/**
 * The types are sorted by category, so that those of one group stand together; within a category
 * they keep their order. The sorting makes a copy and leaves the loaded list as it is.
 */
function TypePicker({ types }: { types: readonly TypeChoice[] }) {
  const { type, category } = useShownSearch();
  // A type that is not in the list, as while the list is loading, is shown by its name, with the
  // category that the search holds.
  const value = types.find(({ name }) => name === type) ?? { name: type, label: type, category };
  return (
    <Combobox<TypeChoice>
      aria-label="Type"
      icon={category !== "any" && <ObjectIcon object={{ category, mime_type: "" }} />}
      value={value}
      options={types.toSorted((one, other) => one.category.localeCompare(other.category))}
      labelOf={labelOf}
      codeOf={nameOf}
      groupOf={categoryOf}
      onPick={(choice) => changeSearch({ type: choice.name, category: choice.category })}
    />
  );
}

/** What to search: objects of which type, where, and with which attributes. */
export function QueryPanel() {
  const { type, category, latest, ftSearch, filterArray } = useShownSearch();
  // False until readFullText has found the index switched on, so the switch for full text is
  // hidden at first.
  const hasIndex = useFullText(({ enabled }) => enabled);
  const types = useLoad("types", loadTypeChoices);
  // Keyed by the type, so choosing another type loads its attributes.
  const attributes = useLoad(type, (signal) => loadSearchAttributes(type, signal));
  const usedTraits = useUsedTraits(filterArray);
  // The empty list of dependencies makes this run when the panel is mounted, not on each render.
  useEffect(() => {
    void readFullText();
  }, []);
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    runSearch();
  };
  return (
    <Panel aria-label="Search" tabIndex={-1} onSubmit={submit}>
      {/* Lets Enter in a field run the search. */}
      <button type="submit" hidden />
      <div className="line">
        <span className="word">Find</span>
        <div className="type">
          <TypePicker types={types.data ?? []} />
        </div>
        <span>in</span>
        <FolderScope />
        {category === "file" && (
          <div className="versions">
            <Choice
              aria-label="Versions"
              dense
              value={latest ? "latest" : "all"}
              choices={versions}
              onChange={(value) => changeSearch({ latest: value === "latest" })}
            />
          </div>
        )}
        {hasIndex && (
          <FormControlLabel
            label="Full text"
            control={<Switch checked={ftSearch} onChange={(_, checked) => switchLanguage(checked)} />}
          />
        )}
      </div>
      <LoadStatus load={types} name="types" />
      <LoadStatus load={attributes} name="attributes" />
      <LoadStatus load={usedTraits} name="attributes of the traits" />
      <Conditions />
    </Panel>
  );
}
