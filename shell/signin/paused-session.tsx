import { Button, styled } from "@mui/material";
import { Message } from "./message.tsx";
import type { SignInProblem } from "./sign-in-problem.ts";
import { renew, signOut } from "./sign-in-store.ts";

const Page = styled("main")({
  display: "grid",
  placeContent: "center",
  gap: 16,
  height: "100%",
  padding: 32,
  "& > div:last-child": { display: "flex", gap: 8 },
});

/** The session has to be renewed before anything else, and the platform doesn't do it now. The page goes on by itself. */
export function PausedSession({ reason }: SignInProblem) {
  return (
    <Page>
      <Message
        kind="failed"
        title={reason}
        text="You are still signed in. This page goes on as soon as the platform answers."
      />
      <div>
        <Button variant="contained" color="primary" autoFocus onClick={() => renew()}>
          Try again
        </Button>
        <Button onClick={signOut}>Sign out</Button>
      </div>
    </Page>
  );
}
