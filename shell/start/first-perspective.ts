import { type AppConfig, type PerspectiveKey, usablePerspectives } from "#shell/config";
import type { DeepLink } from "#shell/perspective";

interface Circumstances {
  link: DeepLink;
  /** The developer's last choice, else the build's. */
  preferred: string;
  hasOrganization: boolean;
  config: AppConfig;
}

interface FirstPerspective {
  perspective: PerspectiveKey | null;
  /** The link waits for the perspective to follow it. */
  linkWaits: boolean;
  /** Why the link, or its id, can't be followed. */
  linkProblem?: string;
}

/** The actions of links that the library follows. */
const libraryActions = ["", "searchload", "signature", "automationload", "automationrun"];

/** A later rule wins over an earlier one. */
const linkRules: [applies: (link: DeepLink) => boolean, perspective: PerspectiveKey][] = [
  [({ id }) => id !== "", "library"],
  [({ action }) => action === "searchload", "library"],
  [({ action }) => action === "process", "process"],
  [({ action, id }) => action === "viewTask" && id !== "", "process"],
  [({ action, id }) => action === "viewCaseTask" && id !== "", "case"],
  [({ action, id }) => action === "signdoc" && id !== "", "signature"],
  [({ action, id }) => ["retention", "hold", "retainedList"].includes(action) && id !== "", "retention"],
];

/** The perspective that a start of the app shows, and whether it has a deep link to follow. */
export function chooseFirstPerspective(circumstances: Circumstances): FirstPerspective {
  const { link, preferred, hasOrganization, config } = circumstances;
  const linked = linkRules.findLast(([applies]) => applies(link))?.[1];
  const wanted = linked ?? preferred;
  const linkProblem = findLinkProblem(link, linked);
  const chosen = wanted === "admin" && !hasOrganization ? "library" : wanted;

  const usable = usablePerspectives(config);
  const perspective = usable.find((key) => key === chosen);
  if (perspective) {
    return {
      perspective,
      linkWaits: link.action !== "" && (link.id !== "" || link.searchId !== ""),
      linkProblem,
    };
  }
  console.log(
    `The init perspective ${chosen} is not available, defaulting to the first enabled perspective in the app.config`,
  );
  return {
    perspective: usable[0] ?? null,
    linkWaits: false,
    linkProblem: linked && "The link can't be followed, because its perspective is disabled.",
  };
}

function findLinkProblem({ action, id }: DeepLink, linked: PerspectiveKey | undefined): string | undefined {
  if (id === "") return;
  if (action === "process") return `A link can't open a single process, so its id ${id} is ignored.`;
  if (linked === "library" && !libraryActions.includes(action))
    return `The link can't be followed, because its action ${action} is unknown.`;
}
