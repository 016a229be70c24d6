/*
 * Waits for a token from the surrounding demo page, then shows the app. A rejected token shows its
 * problem instead, and a later accepted one can still start the app.
 */
import { Typography } from "@mui/material";
import { useEffect, useState } from "react";
import { notify } from "#shell/context";
import { DemoTokenExchange } from "#shell/credentials";
import { startDemo } from "#shell/start";
import { App } from "./app.tsx";

/** The app inside of a demo page, which hands it a token. */
export default function DemoStart() {
  const [state, setState] = useState<"waiting" | "started" | { problem: string }>("waiting");

  useEffect(() => {
    // Created once per mount. The cleanup stops it, so no token is handled for a page that is
    // gone.
    const exchange = new DemoTokenExchange({
      onTokenProcessed({ demoAuthAccounts, isDemoAuthAuthenticated, demoAuthError }) {
        if (isDemoAuthAuthenticated) {
          console.log("App init - getting Auth from demo system");
          setState("started");
          void startDemo(demoAuthAccounts);
        } else {
          const problem = `The demo token isn't accepted: ${demoAuthError}`;
          notify("error", problem);
          // The updater function reads the present state, as the effect's closure knows only the
          // first one. Once started, the app stays on screen and a later failure gives just the
          // notification.
          setState((present) => (present === "started" ? present : { problem }));
        }
      },
    });
    return () => exchange.stop();
  }, []);

  if (state === "started") return <App />;
  return (
    <Typography sx={{ p: 6, color: "soft" }}>
      {state === "waiting" ? "Waiting for the demo …" : `${state.problem}. Open the demo again.`}
    </Typography>
  );
}
