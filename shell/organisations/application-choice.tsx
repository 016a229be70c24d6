import { Button, styled } from "@mui/material";
import { ExportIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { readText } from "#base/json";
import { expectJson } from "#shell/net";
import { regionAddress } from "#shell/settings";
import { useLoad } from "#shell/widgets";
import { useAdminList } from "./admin-list.ts";
import { buildApplicationSettings, exportOrganisationSettings } from "./application-settings.ts";
import { ChoiceColumn } from "./choice-column.tsx";
import { organisationRequest } from "./organisation-request.ts";
import type { Application, SelectedOrganisation, Tenant } from "./platform-organisation.ts";

const Choices = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplate: "1fr auto / 1fr 1fr",
  minHeight: 0,
  "& footer": {
    gridColumn: "1 / -1",
    display: "flex",
    alignItems: "center",
    gap: 16,
    padding: "12px 16px",
    borderTop: `1px solid ${theme.vars.palette.line}`,
    background: theme.vars.palette.sunken,
  },
  "& footer p": { flex: 1, margin: 0, color: theme.vars.palette.soft },
}));

/** The applications and tenants of an organization. One of each makes a settings file. */
export function ApplicationChoice({
  organisation,
  token,
}: {
  organisation: SelectedOrganisation;
  token: string;
}) {
  const address = regionAddress(organisation.region);
  const lists = `${address}/admin/api/v1/organizations/${organisation.id}`;
  const applications = useAdminList<Application>(`${lists}/apps`, token, "apps");
  const tenants = useAdminList<Tenant>(`${lists}/tenants`, token, "tenants");
  const [application, setApplication] = useState<Application | null>(null);
  const [tenant, setTenant] = useState<Tenant | null>(null);
  const userName = useUserName(`${address}/organizations/${organisation.id}/oauth2/userinfo`, token);

  const settings =
    application && tenant ? buildApplicationSettings(application, tenant, organisation, userName) : null;
  return (
    <Choices>
      <ChoiceColumn
        title="Application"
        collection={applications}
        selectedId={application?.id}
        onSelect={setApplication}
        describe={({ name, id }) => [name, id]}
      />
      <ChoiceColumn
        title="Tenant"
        collection={tenants}
        selectedId={tenant?.id}
        onSelect={setTenant}
        describe={({ displayName, id }) => [displayName, id]}
      />
      <footer>
        <p>{explain()}</p>
        <Button
          variant="contained"
          color="primary"
          startIcon={<ExportIcon />}
          disabled={!settings?.clientId}
          onClick={() => settings && exportOrganisationSettings(settings)}
        >
          Save settings file
        </Button>
      </footer>
    </Choices>
  );

  function explain() {
    if (!settings) return "Pick an application and a tenant.";
    if (!settings.clientId)
      return `${settings.appName} has no public client, so nobody can sign in to it here.`;
    return "Save the file and import it in the login settings of Lumetry.";
  }
}

/** The name with which the developer signs in. */
function useUserName(url: string, token: string): string {
  const headers = { Authorization: `Bearer ${token}`, Accept: "*/*" };
  const expected = expectJson(({ uid }) => readText(uid));
  return (
    useLoad(url, (signal) => organisationRequest({ method: "get", url, headers, signal }, expected), token)
      .data ?? ""
  );
}
