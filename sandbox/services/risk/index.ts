/*
 * Exposes the document analyses over HTTP, with the same routes under two base paths. Each POST
 * reads the uploaded file and its profile into a `Job`, looks up the action for the endpoint, runs
 * it and wraps the result with a status. Bad requests are refused as malformed, while documents
 * that can't be analyzed are reported in one of two ways, depending on how the endpoint was
 * called.
 */
import { DocumentError } from "#sandbox/documents";
import {
  type Answer,
  asFields,
  type Call,
  formBody,
  HttpError,
  malformed,
  type Route,
  type ServiceFactory,
} from "#sandbox/kernel";
import { actions, type Job, type Profile } from "./actions.ts";
import { entitySets } from "./analysis.ts";

/** The first is the default. */
const profiles: [Profile, ...Profile[]] = [
  {
    profileId: "standard",
    description: "Personal and sensitive information",
    sets: entitySets,
    findsCategories: true,
  },
  {
    profileId: "personal",
    description: "Personal information only",
    sets: entitySets,
    findsCategories: false,
  },
  {
    profileId: "payment",
    description: "Cards and accounts only",
    sets: ["financial"],
    findsCategories: false,
  },
];

/**
 * Endpoints not listed here need an explicit action; without one, the reply names those that
 * exist.
 */
const defaultActions: Record<string, string> = { process: "risk-extraction", classify: "tme" };

/** Risk scan and text mining: one API, on its own host and below the platform's address. It stores nothing. */
export const risk: ServiceFactory = () => ({
  name: "risk",
  routes: ["/api/v1", "/kwv-vigilor/api/v1"].flatMap((base): Route[] => [
    {
      method: "GET",
      path: `${base}/profiles`,
      answer: () => ({
        status: 200,
        body: {
          qvcaProfilesDescriptions: profiles.map(({ profileId, description }) => ({
            profileId,
            description,
          })),
        },
      }),
    },
    ...Object.keys(actions).map(
      (endpoint): Route => ({
        method: "POST",
        path: `${base}/${endpoint}`,
        answer: (call) => run(endpoint, call),
      }),
    ),
  ]),
});

async function run(endpoint: string, call: Call): Promise<Answer> {
  const job = await readJob(call);
  const name = call.query.get("action") ?? defaultActions[endpoint];
  // A map holds only the table's own entries. Indexing the object directly would let a name like
  // "constructor" find an inherited function.
  const known = new Map(Object.entries(actions[endpoint] ?? {}));
  const action = known.get(name ?? "");
  if (!action) throw malformed(`action must be one of ${[...known.keys()].join(", ")}`);
  try {
    return { status: 200, body: { status: { message: "SUCCESS" }, ...(await action(job)) } };
  } catch (error) {
    // Other errors, such as a refused `entities` parameter, keep their own status.
    if (!(error instanceof DocumentError)) throw error;
    // Text mining reports a failure in the answer's status; the callers of the risk scan read only the HTTP status.
    const isRiskScan = endpoint === "process" && !call.query.has("action");
    // So an unreadable file sent to "process" gives 422, but with ?action=risk-extraction it gives
    // 200 and the message "FAILURE".
    if (isRiskScan) throw new HttpError(422, error.message);
    return { status: 200, body: { status: { message: "FAILURE", description: error.message } } };
  }
}

async function readJob(call: Call): Promise<Job> {
  const form = await formBody(call);
  const file = form.get("File");
  // A part sent as plain text arrives as a string and is refused here too.
  if (!(file instanceof File)) throw malformed('The form must have a file in the part "File"');
  const bytes = Buffer.from(await file.arrayBuffer());
  return { name: file.name, bytes, profile: await readProfile(form.get("parameters")), query: call.query };
}

async function readProfile(parameters: Blob | string | null): Promise<Profile> {
  // Only a form without the part gets the default. A part that is present must name a known
  // profile.
  if (parameters === null) return profiles[0];
  // `Response` reads a text and an uploaded blob alike. Broken JSON becomes undefined, which
  // leaves the refusal to `asFields`.
  const json = await new Response(parameters).json().catch(() => undefined);
  const { profile } = asFields(json, 'The part "parameters"');
  const found = profiles.find(({ profileId }) => profileId === profile);
  if (!found)
    throw malformed(`profile must be one of ${profiles.map(({ profileId }) => profileId).join(", ")}`);
  return found;
}
