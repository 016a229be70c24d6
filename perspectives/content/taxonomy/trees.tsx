/*
 * Provides the two trees of the side panel: folders, which are fetched level by level, and paths,
 * which are loaded as a whole and then nested by buildTree. Both hand their nodes to TaxonomyTree
 * and write the selection to the taxonomy store. A path tree takes its nodes from the stored
 * attribute values or, when the taxonomy is static, from a JSON file that the user picks. A new
 * `version` makes either tree load again without being mounted anew.
 */
import { Box, Button } from "@mui/material";
import { FolderIcon, TagIcon } from "@phosphor-icons/react";
import { type ChangeEvent, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { readObject, rootFolderId } from "#content/objects";
import { notify } from "#shell/context";
import { Choice, LoadedChoice, LoadStatus, StackedField, useBusyKeys, useLoad } from "#shell/widgets";
import { loadFolders, loadPathAttributes, loadStoredPaths, readTaxonomyFile } from "./sources.ts";
import { changeSource, changeTaxonomy, useTaxonomy } from "./taxonomy-store.ts";
import { TaxonomyTree } from "./taxonomy-tree.tsx";
import { buildTree, type TaxonomyNode } from "./tree.ts";

const Note = ({ children }: { children: string }) => <Box sx={{ color: "soft" }}>{children}</Box>;

interface TreeProps {
  /** Another one reads the nodes again. */
  version: number;
}

/** The folders of the subscription, read one level at a time. */
export function FolderTree({ version }: TreeProps) {
  // The root folder itself isn't shown; its subfolders form the first level. If the root can't be
  // read, its failure becomes the failure of this load.
  const top = useLoad(
    "folders",
    async (signal) => {
      const root = await readObject(rootFolderId, "folder", { signal });
      return root.ok ? loadFolders(root.data.id, signal) : root;
    },
    version,
  );
  /** The children of the folders that were read, by the folder's id. */
  const [levels, setLevels] = useState<Record<string, readonly TaxonomyNode[]>>({});
  const loading = useBusyKeys();
  // Puts the tree together from the flat record on each render. A folder without an entry in
  // `levels` gets no children, which ends the recursion.
  const withChildren = (nodes: readonly TaxonomyNode[] = []): TaxonomyNode[] =>
    nodes.map((node) => ({ ...node, children: withChildren(levels[node.id]) }));
  // Tells TreeView whether it may open the folder. A folder without subfolders is stored as an
  // empty list, so it counts as read. After a failure the children known before stay in place.
  const read = async (id: string) => {
    const folders = await loading.during(id, () => loadFolders(id));
    if (folders.ok) setLevels((known) => ({ ...known, [id]: folders.data }));
    else notify("error", `The folders could not be loaded. ${folders.reason}`);
    return folders.ok;
  };
  // As an effect event it sees the current `levels` without making them a dependency. If they were
  // one, each finished read would start all the reads again. On the first run there are no levels
  // yet, so nothing is fetched.
  const readAgain = useEffectEvent(() => Object.keys(levels).forEach(read));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version reads again.
  useEffect(() => readAgain(), [version]);
  return (
    <>
      <LoadStatus load={top} name="folders" skeleton />
      {top.data?.length === 0 && <Note>The subscription has no folders.</Note>}
      {top.data && (
        <TaxonomyTree
          nodes={withChildren(top.data)}
          icon={FolderIcon}
          onSelect={(id) => changeTaxonomy({ selected: id })}
          lazy={{ isRead: (id) => id in levels, isLoading: loading.has, read }}
        />
      )}
    </>
  );
}

const modes = ["Relative", "Absolute"].map((val) => ({ val, label: val }));

/** The tree of the paths in an attribute's values, or of those in a file. */
export function PathTree({ version }: TreeProps) {
  const { kind, type, attribute, mode, file } = useTaxonomy();
  const attributes = useLoad(type, (signal) => loadPathAttributes(type, signal));
  const [progress, setProgress] = useState("");
  // A static taxonomy needs them too: files may have paths below the nodes that it names.
  const readPaths = (signal: AbortSignal) => {
    setProgress("");
    // An aborted read must leave the progress alone, because the read that replaced it may be
    // showing its own by then.
    return loadStoredPaths(type, attribute, signal, (read, total) =>
      setProgress(`Reading the paths: ${read.toLocaleString()} of ${total.toLocaleString()} files`),
    ).finally(() => signal.aborted || setProgress(""));
  };
  const stored = useLoad(`${type} ${attribute}`, readPaths, version);
  const isStatic = kind === "static";
  // Undefined while nothing is loaded or no file is chosen, which keeps the hint about missing
  // paths away until there is a list to judge.
  const paths = isStatic ? file?.paths : stored.data;
  const nodes = useMemo(() => buildTree(paths ?? []), [paths]);
  // The store gets the known paths along with the node, so that those below it can be found. In a
  // static taxonomy the file's paths and the stored ones are joined; in a dynamic one both are the
  // same list, so its paths occur twice. The tree isn't shown before the stored paths are there,
  // so a selection can't miss them.
  const select = (id: string) =>
    changeTaxonomy({ selected: id, paths: [...(paths ?? []), ...(stored.data ?? [])] });
  return (
    <>
      <StackedField
        label="Attribute"
        hint={attributes.data?.length === 0 ? "Choose a type with a repeating text attribute." : undefined}
      >
        {(field) => (
          <LoadedChoice
            {...field}
            load={attributes}
            placeholder="Choose an attribute"
            value={attribute}
            onChange={(name) => changeSource({ attribute: name })}
          />
        )}
      </StackedField>
      <StackedField label="Selection">
        {(field) => (
          <Choice {...field} value={mode} choices={modes} onChange={(mode) => changeTaxonomy({ mode })} />
        )}
      </StackedField>
      {isStatic && <FileChoice name={file?.name} />}
      <LoadStatus load={stored} name="paths" skeleton />
      {attribute !== "" && paths && nodes.length === 0 && <Note>There are no paths.</Note>}
      {progress && <Note>{progress}</Note>}
      {attribute !== "" && stored.data && <TaxonomyTree nodes={nodes} icon={TagIcon} onSelect={select} />}
    </>
  );
}

/**
 * Replaces the file in the store only when it could be read; after a failure the earlier one stays
 * in use. Without a chosen file nothing happens.
 */
async function takeFile({ target }: ChangeEvent<HTMLInputElement>): Promise<void> {
  const [file] = target.files ?? [];
  if (!file) return;
  const paths = await readTaxonomyFile(file);
  // The same file can be chosen again after it was corrected.
  target.value = "";
  if (paths.ok) changeSource({ file: { name: file.name, paths: paths.data } });
  else notify("error", paths.reason);
}

/**
 * The browser's own file input stays hidden, and the button clicks it through the ref.
 */
function FileChoice({ name = "No file chosen" }: { name?: string }) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <Box sx={{ display: "flex", alignItems: "center", gap: 2, overflowWrap: "anywhere" }}>
      <Button sx={{ flex: "none" }} onClick={() => input.current?.click()}>
        Choose file
      </Button>
      <input ref={input} type="file" accept=".json,application/json" hidden onChange={takeFile} />
      <Note>{name}</Note>
    </Box>
  );
}
