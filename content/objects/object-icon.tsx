import {
  ArrowsLeftRightIcon,
  BriefcaseIcon,
  CubeIcon,
  FileAudioIcon,
  FileCodeIcon,
  FileCsvIcon,
  FileDocIcon,
  FileIcon,
  FileImageIcon,
  FilePdfIcon,
  FilePptIcon,
  FileTextIcon,
  FileVideoIcon,
  FileXlsIcon,
  FileZipIcon,
  FolderIcon,
  type Icon,
} from "@phosphor-icons/react";
import type { ContentObject } from "./content-object.ts";

const categories: Record<string, Icon> = {
  folder: FolderIcon,
  case: BriefcaseIcon,
  relation: ArrowsLeftRightIcon,
  object: CubeIcon,
};

/** The first match wins. */
const mediaTypes: [RegExp, Icon][] = [
  [/pdf/, FilePdfIcon],
  [/^image\//, FileImageIcon],
  [/^audio\//, FileAudioIcon],
  [/^video\//, FileVideoIcon],
  [/csv/, FileCsvIcon],
  [/spreadsheet|excel/, FileXlsIcon],
  [/presentation|powerpoint/, FilePptIcon],
  [/word|opendocument\.text|rtf/, FileDocIcon],
  [/json|xml|javascript|html/, FileCodeIcon],
  [/zip|compressed|x-tar/, FileZipIcon],
  [/^text\//, FileTextIcon],
];

type Kind = Pick<ContentObject, "category" | "mime_type">;

export const objectIcon = ({ category, mime_type }: Kind): Icon =>
  categories[category] ?? mediaTypes.find(([pattern]) => pattern.test(mime_type))?.[1] ?? FileIcon;

/** The icon of an object. Folders are filled and blue, so that they stand out among files. */
export function ObjectIcon({ object, size = 16 }: { object: Kind; size?: number }) {
  const KindIcon = objectIcon(object);
  const isFolder = object.category === "folder";
  return (
    <KindIcon
      size={size}
      weight={isFolder ? "fill" : "regular"}
      color={isFolder ? "var(--lum-palette-here)" : undefined}
      style={{ flex: "none", verticalAlign: "text-bottom" }}
      aria-hidden
    />
  );
}

/** A list's cell with an object's icon and name. A block in it would end the line when the row is copied. */
export const ObjectName = ({ object }: { object: Kind & Pick<ContentObject, "name"> }) => (
  <>
    <ObjectIcon object={object} />
    <bdi style={{ marginLeft: 8 }}>{object.name}</bdi>
  </>
);
