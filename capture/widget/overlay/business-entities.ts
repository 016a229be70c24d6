/** Address blocks and check boxes that extraction found, as candidates for the fields of those kinds. */
import {
  type CaptureDocument,
  DocTypeField,
  type DocumentField,
  type ExtractFieldDataInfo,
  type PageRectangle,
} from "#capture/library";
import type { SelectedField } from "./selected-field.ts";

/**
 * Names an entity by kind and index instead of by reference. The index holds only for the same
 * extraction data, in which mapEntity looks the entity up again.
 */
export interface BusinessEntity {
  businessEntityType: "RuoAddressBlock" | "RuoCheckbox";
  /** A block's position in the extraction data, or a check box's among all of them. */
  businessEntityIndex: number;
}

/** What one field gets from an entity. The location is in page coordinates. */
export interface EntityValue {
  field: DocumentField;
  value: unknown;
  location: PageRectangle;
  /**
   * Can be true only for address blocks, if the selected field's definition confirms on empty and
   * this field had no value before.
   */
  confirm: boolean;
}

const categoryItem = "Category";
const unclassified = "UNCLASSIFIED_ADDRESS";

/**
 * Finds the entities on one page that a field could take: check boxes for a check box field,
 * address blocks for any other. Items without a location are left out, since there would be
 * nothing to draw.
 */
export function findEntities(document: CaptureDocument, field: DocumentField, pageId: number | undefined) {
  const candidate = (
    type: BusinessEntity["businessEntityType"],
    index: number,
    item?: ExtractFieldDataInfo,
  ) =>
    item && !item.location.isEmpty
      ? [{ businessEntityType: type, businessEntityIndex: index, location: item.location }]
      : [];
  // The index is taken before the page filter. With two boxes on the first page and one on the
  // second, the second page's box has index 2, which is what mapCheckbox expects.
  if (field.isCheckboxField)
    return checkboxes(document).flatMap((item, index) =>
      item.pageId === pageId ? candidate("RuoCheckbox", index, item) : [],
    );
  // The page comes from the block's first item, but the location from the item named after the
  // block's kind. A block without that item gives no candidate.
  return document.batchExtractDataInfo.flatMap(({ subType, extractFieldDataInfo: items }, index) =>
    subType === "RuoAddressBlock" && items[0]?.pageId === pageId
      ? candidate(subType, index, findItem(items, subType))
      : [],
  );
}

/** Marks the entity as taken by the selected field, and returns the values to write. */
export function mapEntity(document: CaptureDocument, selected: SelectedField, entity: BusinessEntity) {
  const map = entity.businessEntityType === "RuoAddressBlock" ? mapAddressBlock : mapCheckbox;
  return map(document, selected, entity.businessEntityIndex);
}

/**
 * Fills all fields of the selected field's address block at once, not just the selected one.
 */
function mapAddressBlock(document: CaptureDocument, selected: SelectedField, index: number): EntityValue[] {
  const { internalId, confirmKind } = selected.definition;
  // "Ship_To_City" gives "Ship_To". Without an underscore lastIndexOf returns -1, and the clamp to
  // 0 keeps slice from cutting off just the last character.
  const prefix = internalId.slice(0, Math.max(0, internalId.lastIndexOf("_")));
  // Must come before the category is set below, or it would reset the block just chosen.
  // Afterwards one block at most carries the name.
  _unclassifyMappedBlocksByName(document, prefix);
  const items = document.batchExtractDataInfo[index]?.extractFieldDataInfo ?? [];
  const category = findItem(items, categoryItem);
  if (category) category.value = prefix;
  const block = selected.field.addressBlockName;
  // Item names lack the block's name: in block "Sender", item "City" fills field "Sender_City".
  // Fields without a matching item are left out, so they get no new value.
  return document.nodeList.flatMap((field) => {
    const item =
      field.addressBlockName === block && items.find(({ name }) => `${block}_${name}` === field.name);
    const confirm = confirmKind === "ConfirmOnEmpty" && DocTypeField.isEmpty(field.value?.value);
    return item ? [{ field, value: item.value, location: item.location, confirm }] : [];
  });
}

/**
 * Ties a check box to the selected field, and returns nothing if the field or the box can't be
 * found.
 */
function mapCheckbox(document: CaptureDocument, selected: SelectedField, index: number): EntityValue[] {
  const { internalId, control } = selected.definition;
  const [field, item] = [document.getField(internalId), checkboxes(document)[index]];
  if (!field || !item) return [];
  // Choices that come with the value take precedence over those of the definition.
  const choices = selected.value.choices.length ? selected.value.choices : control.choices;
  // Only a single box without a value gets checked by this. With the choices "N" and "Y" it
  // becomes "Y", while one that already holds "N" keeps it.
  const isUnset =
    selected.field.subtype === "RuoCheckboxSingle" && DocTypeField.isEmpty(selected.value.value);
  // Of the two choices of a single box, the second is the checked one.
  const value = (isUnset && choices.length === 2 && choices[1]?.value) || selected.value.value;
  // Written to the extraction item itself, so the document's data shows which field took the box
  // and with what value.
  Object.assign(item, { fieldName: internalId, value });
  return [{ field, value, location: item.location, confirm: false }];
}

function _unclassifyMappedBlocksByName({ batchExtractDataInfo }: CaptureDocument, name: string): void {
  for (const { subType, extractFieldDataInfo } of batchExtractDataInfo) {
    const category = findItem(extractFieldDataInfo, categoryItem);
    if (subType === "RuoAddressBlock" && category?.value === name) category.value = unclassified;
  }
}

/**
 * Searching and mapping both number the boxes by this list, so an index means the same box in
 * both.
 */
const checkboxes = ({ batchExtractDataInfo }: CaptureDocument) =>
  batchExtractDataInfo.find(({ subType }) => subType === "RuoCheckbox")?.extractFieldDataInfo ?? [];

const findItem = (items: readonly ExtractFieldDataInfo[], wanted: string) =>
  items.find(({ name }) => name === wanted);
