import { endSession, startSignIn, useSignIn } from "#shell/signin";
import { DialogFrame } from "#shell/widgets";

/** Asks before the page leaves for a new sign-in, since the screen may hold work that isn't saved. */
export function SessionExpired() {
  const expired = useSignIn((signIn) => signIn.expired);
  return (
    <DialogFrame
      open={expired}
      title="Session expired"
      width="small"
      onClose={endSession}
      main={{ label: "Refresh page", run: startSignIn }}
    >
      Session expired. Refresh page to continue using the site?
    </DialogFrame>
  );
}
