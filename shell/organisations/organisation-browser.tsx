import { Button, styled } from "@mui/material";
import { useEffect } from "react";
import { useAppContext } from "#shell/context";
import { keepLoginSettings, regionOf } from "#shell/settings";
import { useAdminList } from "./admin-list.ts";
import { ApplicationChoice } from "./application-choice.tsx";
import { ChoiceColumn } from "./choice-column.tsx";
import { directoryAddress, directorySignIn } from "./organisation-sign-in.ts";
import { resumed, selectOrganisation, useOrganisations } from "./organisation-store.ts";
import type { Organisation } from "./platform-organisation.ts";
import { SignInStep } from "./sign-in-step.tsx";

const Page = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateRows: "auto 1fr",
  height: "100%",
  background: theme.vars.palette.surface,
  "& header": {
    display: "flex",
    justifyContent: "space-between",
    padding: "14px 16px 12px",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& h1, & header p": { margin: 0 },
  "& h1": theme.typography.h2,
  "& header p": { color: theme.vars.palette.soft },
  "& .columns": { display: "grid", gridTemplateColumns: "1fr 2fr", minHeight: 0 },
  "& .problem": { margin: 0, padding: 16, color: theme.vars.palette.failed },
  "& .columns > :last-child": { borderLeft: `1px solid ${theme.vars.palette.line}` },
}));

/** Forgets the sign-ins of this window. */
function startOver(): void {
  sessionStorage.clear();
  keepLoginSettings();
  window.location.assign("/?action=orgSelect");
}

/** Finds the login settings for an application of one of the developer's organizations. */
export function OrganisationBrowser() {
  const baseUrl = useAppContext((appCtx) => appCtx.baseUrl);
  return (
    <Page>
      <header>
        <div>
          <h1>Organization browser</h1>
          <p>Pick an organization, an application and a tenant, and save the settings file for them.</p>
        </div>
        <Button onClick={startOver}>Start over</Button>
      </header>
      {resumed ? (
        <Organisations token={resumed.token} />
      ) : (
        <SignInStep
          config={directorySignIn(baseUrl)}
          label="Sign in"
          text="Sign in to see the organizations that you belong to."
        >
          {(token) => <Organisations token={token} />}
        </SignInStep>
      )}
    </Page>
  );
}

function Organisations({ token }: { token: string }) {
  const baseUrl = useAppContext((appCtx) => appCtx.baseUrl);
  const { selected, config, problem } = useOrganisations();
  const url = `${directoryAddress(baseUrl)}/admin/api/v1/organizations`;
  const organisations = useAdminList<Organisation>(url, token, "organizations");
  const items = organisations.data;

  useEffect(() => useOrganisations.setState({ token }), [token]);
  useEffect(() => {
    const left = items?.find(({ id }) => id === resumed?.organisationId);
    if (left) selectOrganisation(left);
  }, [items]);

  return (
    <div className="columns">
      <ChoiceColumn
        title="Organization"
        collection={organisations}
        selectedId={selected?.id}
        onSelect={(one) => selectOrganisation(one.id === selected?.id ? null : one)}
        describe={({ companyName, stackUrl = "" }) => [companyName, regionOf(stackUrl)?.name ?? stackUrl]}
      />
      {problem && <p className="problem">{problem}</p>}
      {selected && !problem && !("reset" in config) && (
        <SignInStep
          config={config}
          label={`Sign in to ${selected.companyName}`}
          text="Sign in to the organization to see its applications and tenants."
        >
          {(organisationToken) => <ApplicationChoice organisation={selected} token={organisationToken} />}
        </SignInStep>
      )}
    </div>
  );
}
