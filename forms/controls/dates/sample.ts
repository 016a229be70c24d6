/*
 * Describes a sample form that shows single days, instants, a repeating day and a masked date,
 * with valid, missing and invalid values. For the masked field the form's data holds only the
 * bullets. The real date stays in a module variable that the three hooks read and replace, so an
 * edited date lasts as long as the module is loaded.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";

/** What the host of a masked property keeps to itself. */
let dateOfBirth = "1983-11-27";
const masked = { isMasked: true, value: "••/••/••••" };

const day = { type: "string", qvFormat: { dataType: "date" } } as const;
const instant = { type: "string", qvFormat: { dataType: "datetime" } } as const;
/**
 * Both kinds use the control type "datetime"; `dataType` is what tells a day from an instant.
 */
const asDay = { dataType: "date", useDefaultPlaceholder: true };
const asInstant = { dataType: "dateTime", useDefaultPlaceholder: true };

export const datesSample: SampleForm = {
  schema: {
    type: "object",
    required: ["damaged"],
    properties: {
      damaged: day,
      reported: instant,
      repaired: day,
      inspection: instant,
      absent: { type: "array", items: day, qvFormat: { ...day.qvFormat, repeating: true } },
      born: { ...day, qvFormat: { ...day.qvFormat, masked: true } },
    },
  },
  data: {
    damaged: "2024-05-01",
    reported: "2024-05-02T14:30:00.000Z",
    born: masked.value,
    absent: ["2024-06-03", "2024-06-10"],
  },
  invalidData: { damaged: "", reported: "yesterday", repaired: "2024-02-31" },
  mode: "masked",
  hooks: {
    unmaskDataCallback: () => ({ isMasked: false, value: dateOfBirth }),
    maskDataCallback: () => masked,
    // Stores the new date and answers with the mask, so a later unmask returns the edited date.
    onMaskedFieldChangeCallback(_path, value) {
      dateOfBirth = String(value);
      return masked;
    },
  },
  controls: [
    field("datetime", "damaged", "Date of damage", { ...asDay, required: true }),
    field("datetime", "reported", "Reported", asInstant),
    field("datetime", "repaired", "Repaired on", { ...asDay, tooltip: "Leave empty until it is repaired" }),
    field("datetime", "inspection", "Inspection", asInstant),
    field("datetime", "born", "Date of birth", asDay),
    field("datetime", "absent", "Not at home on", { ...asDay, repeating: true }),
  ],
};
