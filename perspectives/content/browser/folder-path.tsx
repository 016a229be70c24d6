import { ButtonBase, Menu, MenuItem, styled } from "@mui/material";
import { CaretRightIcon } from "@phosphor-icons/react";
import { useState } from "react";
import type { ContentObject } from "#content/objects";
import { useFolderNames } from "./folder-names.ts";

const Path = styled("nav")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 6,
  flex: 1,
  minWidth: 0,
  containerType: "inline-size",
  color: theme.vars.palette.soft,
  "& .above, & .hidden-ones": { display: "flex", alignItems: "center", gap: 6, minWidth: 0 },
  "& svg": { flex: "none", color: theme.vars.palette.off },
  "& button": { ...theme.typography.body1, flex: "0 1 auto", minWidth: 0 },
  "& button:hover": { color: theme.vars.palette.ink, textDecoration: "underline" },
  "& .name": { display: "block", overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& strong": { ...theme.typography.h2, flex: "0 1 auto", minWidth: 60, color: theme.vars.palette.ink },
  "@container (width < 440px)": { "& .above": { display: "none" } },
  "@container (width >= 440px)": { "& .hidden-ones[data-always=false]": { display: "none" } },
}));

/** Ancestors shown in the path; further ones are in its menu. */
const maxAncestors = 4;

interface FolderPathProps {
  folder: ContentObject;
  onOpen(id: string): void;
}

/** The breadcrumb of the open folder. If it is too long, the ancestors are in a menu. */
export function FolderPath({ folder, onOpen }: FolderPathProps) {
  const names = useFolderNames();
  const [menu, setMenu] = useState<HTMLElement | null>(null);
  const above = folder.ancestor_ids[0] ?? [];
  const nameOf = (id: string) => names[id] ?? "…";
  return (
    <Path aria-label="Path">
      {above.length > 0 && (
        <span className="hidden-ones" data-always={above.length > maxAncestors}>
          <ButtonBase
            aria-label="Parent folders"
            aria-haspopup="menu"
            onClick={(event) => setMenu(event.currentTarget)}
          >
            …
          </ButtonBase>
          <CaretRightIcon size={12} />
        </span>
      )}
      {above.slice(-maxAncestors).map((id) => (
        <span key={id} className="above">
          <ButtonBase onClick={() => onOpen(id)}>
            <span className="name">{nameOf(id)}</span>
          </ButtonBase>
          <CaretRightIcon size={12} />
        </span>
      ))}
      <strong className="name" title={folder.name}>
        {folder.name}
      </strong>
      <Menu anchorEl={menu} open={menu !== null} onClose={() => setMenu(null)}>
        {above.map((id) => (
          <MenuItem
            key={id}
            onClick={() => {
              setMenu(null);
              onOpen(id);
            }}
          >
            {nameOf(id)}
          </MenuItem>
        ))}
      </Menu>
    </Path>
  );
}
