/*
 * Carries out the analyses that the risk API offers, in a table by endpoint and action name. Most
 * actions get the text of the uploaded bytes through `textOf` and pass it to the detectors of the
 * analysis module, then shape the result for the answer. The risk scan and text mining share
 * `analyze`, so they report the same findings in different formats. Content that can't be read
 * surfaces as a `DocumentError`, which the caller has to translate into a reply.
 */
import { DocumentError, inspect, plainText, readText, recognize } from "#sandbox/documents";
import { malformed } from "#sandbox/kernel";
import {
  detectLanguage,
  type Entity,
  type EntitySet,
  entitySets,
  type Finding,
  findCategories,
  findEntities,
  wordsOf,
} from "./analysis.ts";

/** What an analysis looks for. */
export interface Profile {
  profileId: string;
  description: string;
  sets: readonly EntitySet[];
  findsCategories: boolean;
}

export interface Job {
  name: string;
  bytes: Buffer;
  profile: Profile;
  query: URLSearchParams;
}

/** Gives the members of the answer beside its status. Rejects with a `DocumentError` for what it can't read. */
type Action = (job: Job) => Promise<object>;

/**
 * Keeps the action known by name but makes it reject, so a request for it ends as a failed
 * analysis and not as an unknown action. It must be defined above the table, which calls it while
 * it is being built.
 */
const unsupported =
  (what: string): Action =>
  () =>
    Promise.reject(new DocumentError(`The sandbox doesn't analyze ${what}`));

/** By endpoint and name. */
export const actions: Record<string, Record<string, Action>> = {
  process: { "risk-extraction": extractRisks },
  classify: {
    tme: async ({ bytes }) => ({ result: { psi: findCategories(await textOf(bytes)) } }),
    image: unsupported("what pictures show"),
    video: unsupported("videos"),
  },
  detect: {
    language: async ({ bytes }) => ({ result: { language: detectLanguage(await textOf(bytes)) } }),
    protection: async ({ bytes }) => ({ result: { protected: await needsPassword(bytes) } }),
  },
  extract: {
    async metadata({ name, bytes }) {
      const { format, pages } = await inspect(bytes);
      const words = wordsOf(await textOf(bytes)).length;
      return { result: { name, format, size: bytes.length, pages: pages.length, words } };
    },
    text: async ({ bytes }) => ({ result: { text: await textOf(bytes) } }),
    async ocr({ bytes }) {
      const pages: string[] = [];
      // Pages are recognized one after another, which keeps their texts in page order.
      for (const index of (await inspect(bytes)).pages.keys())
        pages.push(plainText((await recognize(bytes, index)).lines));
      return { result: { text: pages.join("\n\n") } };
    },
    tme: async (job) => miningResults(await analyze(job)),
    audio: unsupported("speech"),
    async entities({ bytes, profile, query }) {
      const wanted = query.get("entities");
      const known = ["pii", ...entitySets];
      // A missing parameter is refused like an unknown one; there is no default.
      if (!known.includes(wanted ?? "")) throw malformed(`entities must be one of ${known.join(", ")}`);
      // The profile sets the limit: with a profile that has only "financial", asking for "contact"
      // leaves no set and gives an empty list.
      const sets = profile.sets.filter((set) => wanted === "pii" || wanted === set);
      return { result: { pii: findEntities(await textOf(bytes), sets) } };
    },
  },
};

interface Analysis {
  pii: Entity[];
  psi: Finding[];
}

async function analyze({ bytes, profile }: Job): Promise<Analysis> {
  const text = await textOf(bytes);
  // Without categories in the profile, `psi` is an empty list and not absent, so both lists can be
  // read without a check.
  return { pii: findEntities(text, profile.sets), psi: profile.findsCategories ? findCategories(text) : [] };
}

async function extractRisks(job: Job): Promise<object> {
  const result = await analyze(job);
  // The highest single score decides; scores aren't added up. An email address (0.5) gives
  // "medium", a card number (0.9) "high", and a URL alone (0.2) "low".
  const reaches = (least: number) => [...result.pii, ...result.psi].some(({ score }) => score >= least);
  return {
    header: { documentRiskStatus: reaches(0.7) ? "high" : reaches(0.4) ? "medium" : "low" },
    result,
    ...(job.query.get("fullTmeResult") === "true" && { riskExtraction: miningResults(result) }),
  };
}

/** The findings in the format of the text-mining engine. A pattern either matches or doesn't: confidence is 100. */
function miningResults({ pii, psi }: Analysis): object {
  // Scores run from 0 to 1 and weights to 100, so two keywords of a category, scored 0.5, weigh
  // 50.
  const category = psi.map(({ name, score }) => ({ Name: [name], Weight: score * 100 }));
  const extractedTerm = pii.map(({ name, text, value }) => ({
    sourceID: name,
    confidenceScore: 100,
    mainTerm: { value: text },
    normalized: value,
  }));
  const results = {
    categorizer: [{ knowledgeBase: [{ categories: { category } }] }],
    finder: [{ extract: [{ extractedTerm }] }],
  };
  return { results: { tme: { result: { results } } } };
}

/** A text file is taken as it is: set on pages, its long lines would be broken. */
async function textOf(bytes: Buffer): Promise<string> {
  return (await inspect(bytes)).format === "text" ? bytes.toString() : readText(bytes);
}

async function needsPassword(bytes: Buffer): Promise<boolean> {
  try {
    await inspect(bytes);
    return false;
  } catch (error) {
    // Recognized by the word "password" in the message, so rewording that error would break this
    // check. Any other failure is passed on: an unreadable file must not be reported as
    // unprotected.
    if (error instanceof DocumentError && error.message.includes("password")) return true;
    throw error;
  }
}
