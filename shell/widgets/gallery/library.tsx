import { Box } from "@mui/material";
import {
  ArrowUpIcon,
  DownloadSimpleIcon,
  EyeIcon,
  FileImageIcon,
  FilePdfIcon,
  FileTextIcon,
  FolderIcon,
  FoldersIcon,
  InfoIcon,
  PlusIcon,
  RecycleIcon,
  ShieldWarningIcon,
  TextAaIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { success } from "#base/result";
import { createList, type HeadCell, type ListAction, ListTable } from "../index.ts";

interface LibraryObject {
  id: string;
  name: string;
  type: string;
  version_no: string;
  content_size: number | null;
  update_time: string;
  updated_by: string;
}

const entries: [string, string, string, number | null, string, string][] = [
  ["Correspondence", "cms_folder", "", null, "2025-06-12T14:03", "a.okafor@nw.example"],
  ["Photos", "cms_folder", "", null, "2025-06-11T08:26", "system"],
  ["Accident report.pdf", "nw_claim_document", "1.0", 862208, "2025-06-10T17:55", "system"],
  ["Damage front left.jpg", "nw_photo", "1.0", 3250585, "2025-06-11T08:26", "system"],
  ["Damage headlight.jpg", "nw_photo", "2.0", 2831155, "2025-06-11T08:31", "j.lindqvist@nw.example"],
  [
    "Expert opinion Dr. Haas.pdf",
    "nw_claim_document",
    "1.1",
    6710886,
    "2025-06-13T11:12",
    "s.haddad@nw.example",
  ],
  ["Payout calculation.xlsx", "nw_claim_document", "3.0", 49152, "2025-06-16T09:20", "m.keller@nw.example"],
  ["Police protocol 2025-06-02.pdf", "nw_claim_document", "1.0", 1258291, "2025-06-10T17:55", "system"],
  ["Repair estimate Brandt.pdf", "nw_estimate", "2.1", 325632, "2025-06-16T09:41", "m.keller@nw.example"],
  ["Repair estimate Voss.pdf", "nw_estimate", "1.0", 303104, "2025-06-12T10:47", "a.okafor@nw.example"],
  ["Settlement letter draft.docx", "nw_letter", "4.0", 62464, "2025-06-16T10:02", "m.keller@nw.example"],
  ["telematics-2025-06-02.json", "nw_telematics", "1.0", 217088, "2025-06-10T18:02", "system"],
  ["Towing invoice Nordring 55102.pdf", "nw_invoice", "1.0", 157696, "2025-06-11T15:30", "system"],
  ["Vehicle registration.tif", "nw_claim_document", "1.0", 5138022, "2025-06-10T17:56", "system"],
  ["Witness statement Albers.txt", "nw_letter", "1.0", 6144, "2025-06-13T16:44", "a.okafor@nw.example"],
];

const objects: LibraryObject[] = entries.map(
  ([name, type, version_no, content_size, update_time, updated_by]) => ({
    id: name,
    name,
    type,
    version_no,
    content_size,
    update_time,
    updated_by,
  }),
);

const iconOf = ({ name, type }: LibraryObject) => {
  if (type === "cms_folder") return FolderIcon;
  if (type === "nw_photo") return FileImageIcon;
  return name.endsWith(".pdf") ? FilePdfIcon : FileTextIcon;
};

const headCells: HeadCell<LibraryObject>[] = [
  {
    id: "name",
    label: "Name",
    sorting: true,
    filter: true,
    filterMulti: true,
    filterFunc: "lower",
    renderItem: (row) => {
      const ObjectIcon = iconOf(row);
      return (
        <>
          <ObjectIcon size={16} style={{ verticalAlign: "text-bottom", marginRight: 8 }} />
          {row.name}
        </>
      );
    },
  },
  { id: "type", label: "Type", code: true, secondary: true, filter: true },
  { id: "version_no", label: "Version no", numeric: true, sorting: true, filter: true },
  { id: "content_size", label: "Content size", numeric: true, sorting: true },
  { id: "update_time", label: "Updated", date: true, sorting: true, filter: true, filterMulti: true },
  { id: "updated_by", label: "Updated by", secondary: true },
];

const run = () => new Promise((resolve) => setTimeout(resolve, 1500));

const actions: ListAction<LibraryObject>[] = [
  { id: "deleteAll", label: "Delete all", icon: TrashIcon, place: "toolbar", run },
  { id: "newDocument", label: "New document", icon: PlusIcon, place: "toolbar", tone: "main", run },
  { id: "viewDocument", label: "View", icon: EyeIcon, place: "row", opens: true, run },
  { id: "downloadObject", label: "Download", icon: DownloadSimpleIcon, place: "row", run },
  { id: "viewInfo", label: "Properties", icon: InfoIcon, place: "row", run },
  {
    id: "recycleObject",
    label: "Recycle",
    icon: RecycleIcon,
    place: "row",
    off: ({ name }) => (name.endsWith(".docx") ? "it is locked" : undefined),
    run,
  },
  { id: "deleteObject", label: "Delete", icon: TrashIcon, place: "row", key: "Delete", run },
  { id: "vigilor", label: "Risk scan", icon: ShieldWarningIcon, place: "menu", divider: true, run },
  { id: "quarrow", label: "Text mining", icon: TextAaIcon, place: "menu", run },
];

const library = () =>
  createList<LibraryObject>({
    rowsPerPage: 25,
    sort: "name",
    filters: [
      { column: "update_time", operator: "gt", filter: "2025-06-09" },
      { column: "name", operator: "not like", filter: "thumb" },
    ],
    load: async () => success({ rows: objects, total: 15 }),
  });

const widths = [1054, 742, 302].map((width) => ({ width, list: library() }));

/** The same list at the widths that it has in the library. */
export function Library() {
  return widths.map(({ width, list }) => (
    <Box
      key={width}
      sx={{ width, height: width === 1054 ? 618 : 426, mb: 4, border: 1, borderColor: "line" }}
    >
      <ListTable
        list={list}
        headCells={headCells}
        actions={actions}
        names={{ one: "object", many: "objects" }}
        icon={FoldersIcon}
        toolbar={
          <>
            <ArrowUpIcon size={16} /> KFZ-2025-08817
          </>
        }
      />
    </Box>
  ));
}
