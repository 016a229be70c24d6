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

/** Keeps calls from reaching another tenant than the one on the screen. */
export function SessionReplaced() {
  const replaced = useSignIn((signIn) => signIn.replaced);
  return (
    <DialogFrame
      open={replaced}
      title="Signed in to another tenant"
      width="small"
      onClose={() => useSignIn.setState({ replaced: false })}
      main={{ label: "Reload", run: () => window.location.reload() }}
    >
      You have signed in to another tenant or subscription, perhaps in another window. This page sends no
      calls until you reload it.
    </DialogFrame>
  );
}
