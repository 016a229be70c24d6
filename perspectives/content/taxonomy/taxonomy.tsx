/*
 * Lays out a side panel with a tree beside a table of the files that belong to the selected node.
 * What is chosen in the panel goes through changeSource or changeTaxonomy into a shared store, and
 * this component and the trees read it back through useTaxonomy, so the tree hands nothing to the
 * table directly. The counter treeVersion goes to whichever tree is shown and makes it read its
 * nodes again when it rises.
 */
import { styled } from "@mui/material";
import { TreeStructureIcon } from "@phosphor-icons/react";
import { useMemo, useState } from "react";
import Markdown from "react-markdown";
import { failure, type Result, success } from "#base/result";
import { TypeChoice } from "#content/attributes";
import { useContentChange } from "#content/objects";
import { tokens } from "#shell/theme";
import { CheckInput, Choice, ListTable, LoadStatus, StackedField, useLoad } from "#shell/widgets";
import { objectColumns } from "../browser/object-columns.tsx";
import { WithDetails } from "../details/with-details.tsx";
import { useRowActions } from "../library/row-actions.ts";
import { showInFolder } from "../search/show-in-folder.ts";
import { changeSource, changeTaxonomy, files, useTaxonomy } from "./taxonomy-store.ts";
import { FolderTree, PathTree } from "./trees.tsx";

/**
 * containerType makes the query at the end measure this element and not the window. In a 390 pixel
 * wide area the panel disappears even on a large screen; in one of 500 pixels it takes at most
 * 40%, which is 200.
 */
const Screen = styled("div")(({ theme }) => ({
  display: "flex",
  flex: 1,
  minWidth: 0,
  containerType: "inline-size",
  "& > .source": {
    display: "flex",
    flexDirection: "column",
    flex: "none",
    gap: 12,
    width: `min(${tokens.width.sidePanel}px, 40%)`,
    padding: "12px 16px",
    overflow: "auto",
    borderRight: `1px solid ${theme.vars.palette.line}`,
  },
  "& summary": { color: theme.vars.palette.soft, cursor: "pointer" },
  "& details p": { margin: "8px 0 0" },
  // Beside a wide form the list alone is left.
  "@container (width < 400px)": { "& > .source": { display: "none" } },
}));

/**
 * Every kind but "folders" is shown by PathTree, which tells "static" apart by itself.
 */
const kinds = [
  { val: "folders", label: "Folders" },
  { val: "dynamic", label: "Dynamic" },
  { val: "static", label: "Static" },
];

async function loadInstructions(signal: AbortSignal): Promise<Result<string>> {
  const answer = await fetch("./TAXONOMY.MD", { signal }).catch(() => null);
  // A failed or aborted fetch became null above, so it ends as empty text like an answer with an
  // error status, and both give the same failure.
  const text = answer?.ok ? await answer.text() : "";
  // Some servers answer with the app's page instead of a missing file.
  return text && !/<!DOCTYPE/i.test(text) ? success(text) : failure("TAXONOMY.MD isn't beside the app.");
}

/** Browses the files of a type by their folders, or by the paths in one of their attributes. */
export default function Taxonomy() {
  // Changed content reloads the file list but leaves treeVersion alone, so the tree keeps its
  // nodes.
  useContentChange(files.reload);
  // Reading the tree again after each change would take a call for every thousand files.
  const [treeVersion, setTreeVersion] = useState(0);
  // The table gets the list with a reload that also raises treeVersion, so reloading there
  // refreshes tree and files together, while WithDetails gets the plain list. The empty
  // dependencies keep the object the same from render to render.
  const list = useMemo(() => {
    const reload = () => {
      setTreeVersion((version) => version + 1);
      return files.reload();
    };
    return { ...files, reload };
  }, []);
  const { kind, type, allVersions, selected } = useTaxonomy();
  const instructions = useLoad("instructions", loadInstructions);
  const rowActions = useRowActions();
  return (
    <WithDetails list={files}>
      <Screen>
        <div className="source">
          <StackedField label="Taxonomy">
            {(field) => (
              <Choice {...field} value={kind} choices={kinds} onChange={(kind) => changeSource({ kind })} />
            )}
          </StackedField>
          <StackedField label="Type">
            {(field) => (
              <TypeChoice
                {...field}
                category="file"
                value={type}
                onChange={(type) => changeSource({ type })}
              />
            )}
          </StackedField>
          {kind === "folders" ? <FolderTree version={treeVersion} /> : <PathTree version={treeVersion} />}
          <details>
            <summary>How taxonomies work</summary>
            <LoadStatus load={instructions} name="instructions" />
            <Markdown>{instructions.data}</Markdown>
          </details>
        </div>
        <ListTable
          list={list}
          headCells={objectColumns}
          actions={[showInFolder, ...rowActions]}
          icon={TreeStructureIcon}
          names={{ one: "file", many: "files" }}
          emptyHint={selected && "The selected node has no files of this type."}
          toolbar={
            <CheckInput
              label="All versions"
              value={allVersions}
              onChange={(allVersions) => changeTaxonomy({ allVersions })}
            />
          }
        />
      </Screen>
    </WithDetails>
  );
}
