import { Button, styled } from "@mui/material";
import { useEffect } from "react";
import { forgetSignIn } from "./client-storage.ts";
import { Message } from "./message.tsx";
import type { SignInProblem } from "./sign-in-problem.ts";

const Page = styled("main")({
  display: "grid",
  placeContent: "center",
  gap: 16,
  height: "100%",
  padding: 32,
  "& > div:last-child": { display: "flex", gap: 8 },
});

const restart = () => window.location.reload();

/** The session has to be renewed before anything else, and the platform can't be reached for it. */
export function PausedSession({ reason }: SignInProblem) {
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener("online", restart, listening);
    return () => listening.abort();
  }, []);
  return (
    <Page>
      <Message
        kind="failed"
        title={reason}
        text="You are still signed in. Check your network connection, then try again."
      />
      <div>
        <Button variant="contained" color="primary" autoFocus onClick={restart}>
          Try again
        </Button>
        <Button
          onClick={() => {
            forgetSignIn();
            restart();
          }}
        >
          Sign out
        </Button>
      </div>
    </Page>
  );
}
