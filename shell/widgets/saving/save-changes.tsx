import { Box } from "@mui/material";
import { hasSameMembers } from "#base/json";
import type { Result } from "#base/result";
import { success } from "#base/result";
import { notify } from "#shell/context";
import { type ApiRequest, type Expected, notifyFailure, request } from "#shell/net";
import { askToConfirm } from "../dialog/ask-to-confirm.tsx";
import { originalText } from "../form/form-state.ts";
import { type ContestedValue, mergeData } from "./merge-data.ts";
import { mergeEdits } from "./merge-edits.ts";

/** Labels of values; a form's fields fit. */
type Labels<Values> = { [Name in keyof Values]?: { label: string } };

interface Changes<Values extends object> {
  /** What the user calls the record, such as its title. */
  name: string;
  /** The values that the user began with: what the form has shown, however old. */
  original: Values;
  edited: Values;
  fields: Labels<Values>;
  /** The values are JSON whose members and rows stand for themselves, so they are merged at every depth. */
  isData?: boolean;
  /** Reads the record as it is now; null if it is gone. It reports a failure itself, as `readStored` does. */
  read(): Promise<Result<Values | null>>;
  /** Stores the values. They hold what others have changed meanwhile, which is in `latest`. */
  write(values: Values, latest: Values): Promise<boolean>;
  /** That of the dialog. Once it has aborted, nothing is written. */
  signal?: AbortSignal;
  /** The record is gone, or keeps what somebody else has stored, so what shows it needs a reload. */
  onStale?(): void;
}

/**
 * Saves edits of a record that a service replaces as a whole, or whose values are single units, without taking back what
 * others have stored since it was read. Where somebody else has changed the same value, the user decides. False if
 * nothing was stored; the reason was shown, and the entries should stay.
 */
export async function saveChanges<Values extends object>(changes: Changes<Values>): Promise<boolean> {
  const { name, read, write, signal, onStale } = changes;
  let agreed: ContestedValue[] = [];
  // Others may save while the question is open, so the record is read again after it.
  for (;;) {
    const latest = await read();
    if (!latest.ok || signal?.aborted) return false;
    if (latest.data === null) {
      notify("error", `${name} was deleted meanwhile.`);
      onStale?.();
      return false;
    }
    const { values, contested } = merge(changes, latest.data);
    if (contested.length === 0 || hasSameMembers(contested, agreed)) return write(values, latest.data);
    if (!(await confirmOverwrite(name, contested))) {
      onStale?.();
      return false;
    }
    agreed = contested;
  }
}

function merge<Values extends object>(
  { original, edited, fields, isData }: Changes<Values>,
  latest: Values,
): { values: Values; contested: ContestedValue[] } {
  if (isData) {
    const { value, contested } = mergeData(original, edited, latest);
    return { values: value as Values, contested };
  }
  const { values, contested } = mergeEdits(original, edited, latest);
  return {
    values,
    contested: contested.map((key) => ({
      label: fields[key]?.label ?? key,
      theirs: latest[key],
      own: edited[key],
    })),
  };
}

/** Reads one record for `saveChanges`. */
export async function readStored<Data>(
  call: ApiRequest,
  expected: Expected<Data>,
): Promise<Result<Data | null>> {
  const answer = await request(call, expected, { quiet: true });
  if (answer.ok) return answer;
  if (answer.status === 404) return success(null);
  notifyFailure(answer);
  return answer;
}

/** Rich text as people read it, line by line. Where only its formats differ, both stay as they are stored. */
function readableTexts({ theirs, own }: ContestedValue): string[] {
  const texts = [theirs, own].map(originalText);
  const lines = texts.map((text) => {
    if (!/^<(?:div|h\d|[ou]l|p)\b/.test(text)) return text;
    const broken = text.replace(/<(?=br|\/(?:div|h\d|li|p)>)/g, "\n<");
    const { body } = new DOMParser().parseFromString(broken, "text/html");
    return body.textContent.trim().replace(/\s*\n\s*/g, "\n");
  });
  return lines[0] === lines[1] ? texts : lines;
}

/** Asks whether the user's values may replace those that somebody else has stored. */
export const confirmOverwrite = (
  name: string,
  rows: readonly ContestedValue[],
  why = "Somebody else has changed the same since you began.",
): Promise<boolean> =>
  askToConfirm({
    title: `Replace changes to ${name}`,
    verb: "Replace",
    width: "medium",
    content: (
      <>
        <p>{why}</p>
        <Box
          component="table"
          sx={{
            width: 1,
            mt: 1,
            tableLayout: "fixed",
            "& th": { textAlign: "start", typography: "caption", color: "soft" },
            "& :is(th, td)": { p: "4px 8px 4px 0", verticalAlign: "top", overflowWrap: "anywhere" },
            "& td": { whiteSpace: "pre-line" },
          }}
        >
          <thead>
            <tr>
              <th scope="col">Value</th>
              <th scope="col">Stored now</th>
              <th scope="col">Yours</th>
            </tr>
          </thead>
          <tbody>
            {rows.map((row) => {
              const [theirs, own] = readableTexts(row);
              return (
                <tr key={row.label}>
                  <th scope="row">{row.label}</th>
                  <td>{theirs}</td>
                  <td>{own}</td>
                </tr>
              );
            })}
          </tbody>
        </Box>
      </>
    ),
  });
