import { create } from "zustand";
import { appContext } from "#shell/context";
import type { SignInConfig } from "#shell/signin";
import { directoryAddress, organisationSignIn } from "./organisation-sign-in.ts";
import type { Organisation, SelectedOrganisation } from "./platform-organisation.ts";
import { readSelection } from "./saved-selection.ts";

interface Organisations {
  /** The token for listing organizations; "" until the developer has signed in to the directory. */
  token: string;
  selected: SelectedOrganisation | null;
  /** How to sign in to the selected organization. A reset leads back to the directory. */
  config: SignInConfig | { reset: true };
  /** Why the last choice can't be used. */
  problem: string | null;
}

const query = new URLSearchParams(window.location.search);
/** Set while the page comes back from the sign-in to an organization. */
export const resumed =
  query.has("code") || query.has("error") ? readSelection(directoryAddress(appContext().baseUrl)) : null;

export const useOrganisations = create<Organisations>(() => ({
  token: resumed?.token ?? "",
  selected: null,
  config: { reset: true },
  problem: null,
}));

export function selectOrganisation(organisation: Organisation | null): void {
  const { token } = useOrganisations.getState();
  if (!organisation) {
    useOrganisations.setState({ selected: null, problem: null, ...(!token && { config: { reset: true } }) });
    return;
  }
  const choice = organisationSignIn(organisation, token);
  if ("problem" in choice) {
    console.log(choice.log);
    useOrganisations.setState({
      problem: `${organisation.companyName} can't be used here. ${choice.problem}`,
    });
  } else {
    useOrganisations.setState({ ...choice, problem: null });
  }
}
