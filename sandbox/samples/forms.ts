/*
 * Fills a store with the sample forms and what they depend on: an access list, a theme and a
 * dictionary of damage types. For each form it walks through a list of statuses, cuts the form
 * down to what that version had, and turns it into a version record with its schema and design.
 * Forms point to the access list and the dictionary by id, so these ids must stay equal to the
 * ones in the form definitions.
 */
import type { Store } from "#sandbox/kernel";
import {
  type Dictionary,
  type FormAcl,
  type FormVersion,
  formRecordsIn,
  type Theme,
} from "#sandbox/services/forms";
import { mainSubscription } from "#sandbox/tenant";
import {
  claimAssessment,
  claimNotice,
  customerFeedback,
  fraudReport,
  payoutApproval,
} from "./forms/claim-forms.ts";
import { namespace, type SampleForm, versionIdOf, writeContent } from "./forms/form-writer.ts";
import { daysAgo } from "./retention.ts";

const author = "p.raman@nw.example";

/** Each form with the statuses of its versions, oldest first. */
const histories: [SampleForm, ...FormVersion["status"][]][] = [
  [claimNotice, "PUBLISHED", "PUBLISHED"],
  [claimAssessment, "PUBLISHED"],
  [payoutApproval, "PUBLISHED"],
  [fraudReport, "PUBLISHED"],
  [customerFeedback, "DRAFT"],
];

/**
 * The payout approval form names this id as its aclId; the other forms name none.
 */
const acl: FormAcl = {
  id: "claims-team",
  name: "claims-team",
  displayName: "Claims team",
  description: "Authors change the form, clerks and approvers use it",
  permits: [
    { identity: "authors", type: "group", permissions: ["read", "write", "delete"] },
    { identity: "clerks", type: "group", permissions: ["read"] },
    { identity: "approvers", type: "group", permissions: ["read"] },
  ],
  shared: true,
  updateTime: daysAgo(150),
};

const [green, darkGreen] = ["#0b6b5d", "#084f45"];

const theme: Theme = {
  id: "nordwind",
  namespace,
  name: "Nordwind",
  displayName: "Nordwind",
  description: "The colors of the insurer's customer portal",
  owner: author,
  status: "PUBLISHED",
  versionLabels: [],
  localizations: [],
  theme: JSON.stringify({
    "--kzr-container-header-background-color": "#e3f1ee",
    "--kzr-container-header-color": darkGreen,
    "--kzr-input-label-color": darkGreen,
    "--kzr-input-entry-border-color-focus": green,
    "--kzr-focus-frame-border-color": green,
    "--kzr-button-primary-background-color": green,
    "--kzr-button-primary-background-color-hover": darkGreen,
    "--kzr-button-primary-border-color": green,
  }),
};

/**
 * The damage type field refers to this id in its target. The ids of the values are independent of
 * language, and the names hold the translations.
 */
const damageTypes: Dictionary = {
  id: "damage-types",
  name: "Types of damage",
  values: [
    { id: "animal", names: { en: "Animal", de: "Wildunfall" } },
    { id: "collision", names: { en: "Collision", de: "Zusammenstoß" } },
    { id: "fire", names: { en: "Fire", de: "Brand" } },
    { id: "flood", names: { en: "Flood", de: "Überschwemmung" } },
    { id: "glass", names: { en: "Glass", de: "Glasbruch" } },
    { id: "hail", names: { en: "Hail", de: "Hagel" } },
    { id: "storm", names: { en: "Storm", de: "Sturm" } },
    { id: "theft", names: { en: "Theft", de: "Diebstahl" } },
    { id: "vandalism", names: { en: "Vandalism", de: "Vandalismus" } },
  ],
};

export function writeForms(store: Store): void {
  const { versions, acls, themes, dictionaries } = formRecordsIn(store, mainSubscription.id);
  acls.put(acl.id, acl);
  themes.put(theme.id, theme);
  dictionaries.put(damageTypes.id, damageTypes);
  for (const [place, [form, ...statuses]] of histories.entries()) {
    // The claim notice has four rows and two statuses, so version 1 gets slice(0, 3) and version 2
    // all four. A form needs more rows than it has earlier versions, or its oldest version would
    // have none.
    for (const [index, status] of statuses.entries()) {
      // Each earlier version lacks one more row.
      const rows = form.rows.slice(0, form.rows.length - (statuses.length - 1 - index));
      // The claim notice (place 0) gets 140 and 80 days, the customer feedback (place 4) 124. A
      // fourth version would reach 140 - 180 = -40 days, so longer histories need smaller steps.
      const version = toVersion({ ...form, rows }, index + 1, status, daysAgo(140 - place * 4 - index * 60));
      // The key is the version's id because all versions of a form share the form's id and would
      // replace one another under it.
      versions.put(version.versionId, version);
    }
  }
}

/**
 * Expects the form with its rows already cut, since the content is written from them. Creation and
 * update get the same time, and a draft gets no version label.
 */
function toVersion(
  form: SampleForm,
  number: number,
  status: FormVersion["status"],
  time: string,
): FormVersion {
  const { id, name, description, aclId, titles } = form;
  return {
    id,
    versionId: versionIdOf(form, number),
    number,
    namespace,
    name,
    displayName: titles[0],
    description,
    localizations: [{ locale: "de", displayName: titles[1] }],
    defaultLocale: "en",
    versionLabels: status === "PUBLISHED" ? [`${number}.0`] : [],
    status,
    aclId,
    owner: author,
    createdBy: author,
    createTime: time,
    updatedBy: author,
    updateTime: time,
    content: writeContent(form),
  };
}
