/** The insurer's forms. Their fields have the names of the variables of the processes that use them. */
import type { Field, SampleForm } from "./form-writer.ts";

/**
 * The titles must come in the order English, German. What `more` holds is spread last and wins
 * over the values before it.
 */
const field = (kind: Field["kind"], name: string, en: string, de: string, more?: Partial<Field>): Field => ({
  kind,
  name,
  titles: [en, de],
  ...more,
});

/**
 * Turns "Full" into { value: "full", text: "Full" }. Texts that differ only in case would end up
 * with the same value.
 */
const options = (...texts: string[]) => ({
  qvOptions: texts.map((text) => ({ value: text.toLowerCase(), text })),
});

/**
 * Read-only where a form shows a claim that exists already. The claim notice replaces the whole
 * keywords object, which also removes readOnly, so that the number can be entered there.
 */
const claim = field("text", "claimId", "Claim number", "Schadennummer", { keywords: { readOnly: true } });
/**
 * Three forms share this object, so a change to its limits reaches all of them.
 */
const amount = field("number", "netAmount", "Net amount in EUR", "Nettobetrag in EUR", {
  required: true,
  keywords: { qvMinimum: 0, qvMaximum: 1_000_000 },
});
/**
 * Its options come from the dictionary with this id, not from keywords. The id has to match the
 * dictionary that is stored along with the forms.
 */
const damageType = field("choice", "damageType", "Type of damage", "Schadenart", {
  target: { dictionaryId: "damage-types" },
});
const totalLoss = field("flag", "totalLoss", "Total loss", "Totalschaden");
/**
 * A function, since every form needs its own variable name here. A field of this kind also makes
 * its whole row two grid rows high.
 */
const notes = (name: string, en: string, de: string) =>
  field("notes", name, en, de, { keywords: { qvMaxLength: 2000 } });

/** Starts "Claim intake", whose key it has for its name. */
export const claimNotice: SampleForm = {
  id: "claim-notice",
  name: "nw-claim-intake",
  titles: ["Claim notice", "Schadenmeldung"],
  description: "Starts the intake of a claim",
  rows: [
    [
      { ...claim, required: true, keywords: { qvMaxLength: 20, default: "KFZ-08817" } },
      field("text", "policyNumber", "Policy number", "Versicherungsnummer", {
        required: true,
        keywords: { pattern: "^NW-\\d{8}$", default: "NW-77120934" },
      }),
    ],
    [field("date", "damageDate", "Date of the damage", "Schadentag"), damageType],
    [amount, totalLoss],
    [notes("circumstances", "What happened", "Hergang")],
  ],
};

/**
 * Shows three sources of options side by side: a dictionary for the damage type, a fixed list for
 * the liability and a data source for the expert.
 */
export const claimAssessment: SampleForm = {
  id: "claim-assessment",
  name: "claim-assessment",
  titles: ["Claim assessment", "Schadenbewertung"],
  description: "The clerk's assessment of a covered claim",
  rows: [
    [claim, amount],
    [
      damageType,
      field("choice", "liability", "Liability", "Haftung", { keywords: options("Full", "Shared", "None") }),
    ],
    [field("user", "expert", "Expert", "Gutachter", { target: { dataSource: "users" } }), totalLoss],
    [notes("assessment", "Assessment", "Bewertung")],
  ],
};

/**
 * The aclId must be the id of the stored access list.
 */
export const payoutApproval: SampleForm = {
  id: "payout-approval",
  name: "payout-approval",
  titles: ["Payout approval", "Zahlungsfreigabe"],
  description: "Approves or reduces a payout above the limit",
  aclId: "claims-team",
  rows: [[claim, amount], [notes("reason", "Reason for a reduction", "Grund einer Kürzung")]],
};

export const fraudReport: SampleForm = {
  id: "fraud-report",
  name: "fraud-report",
  titles: ["Fraud report", "Betrugsbericht"],
  description: "What the investigation of a suspicious claim has found",
  rows: [
    [claim, field("date", "visitDate", "Date of the visit", "Tag der Besichtigung")],
    [notes("evidence", "Evidence", "Belege")],
    [field("flag", "policeInformed", "The police were informed", "Die Polizei wurde informiert")],
  ],
};

/**
 * The rating has fixed options and no target, which makes the form writer turn off type-ahead for
 * it.
 */
export const customerFeedback: SampleForm = {
  id: "customer-feedback",
  name: "customer-feedback",
  titles: ["Customer feedback", "Kundenbefragung"],
  description: "Asks the customer after a settlement",
  rows: [
    [
      field("choice", "rating", "How did we do?", "Wie waren wir?", {
        keywords: options("Good", "Fair", "Poor"),
      }),
    ],
    [notes("remarks", "Remarks", "Anmerkungen")],
  ],
};
