import { Button, styled } from "@mui/material";
import { BuildingsIcon } from "@phosphor-icons/react";
import { Logo } from "#shell/frame";
import { LoginForm } from "#shell/signin";
import { tokens } from "#shell/theme";
import { FloatingNotifications } from "./floating-notifications.tsx";
import { openOrganisationBrowser } from "./open-organisation-browser.ts";
import { TickChart } from "./tick-chart.tsx";

const Page = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "17fr 23fr",
  height: "100%",
  overflow: "auto",
  background: theme.vars.palette.surface,
  "& aside": {
    position: "relative",
    display: "flex",
    flexDirection: "column",
    justifyContent: "center",
    minHeight: 560,
    padding: "72px max(32px, 13%)",
    color: theme.vars.palette.stripText,
    background: theme.vars.palette.strip,
  },
  "& aside h2": { ...theme.typography.h1, margin: "42px 0 8px" },
  "& aside p": { margin: 0, maxWidth: 450, color: theme.vars.palette.stripSoft },
  "& aside > span": { position: "absolute", top: 28 },
  "& aside .MuiButton-root": {
    alignSelf: "start",
    height: tokens.height.strip,
    marginTop: 28,
    padding: "0 18px 0 16px",
    color: "inherit",
    background: "none",
    borderColor: theme.vars.palette.stripSoft,
  },
  "& aside .MuiButton-root:hover": { background: theme.vars.palette.stripLine },
  "& main": { display: "grid", placeItems: "center", padding: 32, minHeight: 640 },
  // Leaves room for a message below the form.
  "@media (height < 800px)": { "& main": { alignItems: "start" } },
  [`@media (width < ${tokens.oneColumnBelow}px)`]: {
    gridTemplateColumns: "minmax(0, 1fr)",
    gridAutoRows: "max-content",
    "& aside": { minHeight: 0, padding: "64px 16px 24px" },
    "& main": { padding: "24px 16px 96px" },
  },
}));

/** The first screen of a developer who isn't signed in. */
export default function LoginScreen() {
  return (
    <Page>
      <aside>
        <Logo name on="dark" />
        <TickChart />
        <h2>New to this tenant?</h2>
        <p>
          Pick your organization, application and tenant in the Organization browser. It saves a settings
          file, which you import here.
        </p>
        <Button startIcon={<BuildingsIcon />} onClick={openOrganisationBrowser}>
          Organization browser
        </Button>
      </aside>
      <main>
        <LoginForm />
      </main>
      <FloatingNotifications />
    </Page>
  );
}
