import { Button, IconButton, Menu, MenuItem, styled, Tooltip } from "@mui/material";
import { ArrowUpIcon, CaretDownIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { useBusyKeys } from "#shell/widgets";
import type { Browser } from "./browser.ts";
import { FolderPath } from "./folder-path.tsx";

const versions = [
  { id: "latestVersion", label: "Latest versions", latest: true },
  { id: "allVersions", label: "All versions", latest: false },
];

function VersionsChoice({ list }: Pick<Browser, "list">) {
  const scope = list.useState((state) => state.scope);
  const [menu, setMenu] = useState<HTMLElement | null>(null);
  const shown = versions.find(({ latest }) => latest === (scope.latest ?? true));
  return (
    <>
      <Button
        className="versions"
        variant="text"
        endIcon={<CaretDownIcon size={14} />}
        aria-haspopup="menu"
        onClick={(event) => setMenu(event.currentTarget)}
      >
        {shown?.label}
      </Button>
      <Menu anchorEl={menu} open={menu !== null} onClose={() => setMenu(null)}>
        {versions.map(({ id, label, latest }) => (
          <MenuItem
            key={id}
            selected={latest === shown?.latest}
            onClick={() => {
              setMenu(null);
              list.change({ scope: { ...scope, latest } });
            }}
          >
            {label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}

const Bar = styled("div")({
  containerType: "inline-size",
  "& > div": { display: "flex", alignItems: "center", gap: 8 },
  // Beside a form the list has room for the path alone.
  "@container (width < 260px)": { "& .versions": { display: "none" } },
});

/** The left part of a folder's toolbar: "Up", the path, and the choice of versions. */
export function LibraryToolbar({ browser }: { browser: Browser }) {
  const root = browser.useFolder((folder) => folder.root);
  const busy = useBusyKeys();
  const isTop = root?.parent_folder_id === "";
  const canGoUp = root !== null && !isTop && !busy.has("divResults");
  return (
    <Bar>
      <div>
        <Tooltip title={isTop ? "Up: this is the root folder" : "Up"}>
          {/* A disabled button would lose the focus. */}
          <IconButton
            aria-label="Up"
            aria-disabled={!canGoUp}
            onClick={() => canGoUp && busy.during("divResults", browser.up)}
          >
            <ArrowUpIcon />
          </IconButton>
        </Tooltip>
        {root && <FolderPath folder={root} onOpen={(id) => browser.open(id, "any")} />}
        <VersionsChoice list={browser.list} />
      </div>
    </Bar>
  );
}
