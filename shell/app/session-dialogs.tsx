import { startSignIn, useSignIn } from "#shell/signin";
import { DialogFrame } from "#shell/widgets";

/** Asks before the page leaves for a new sign-in, since the screen may hold work that isn't saved. */
export function SessionExpired() {
  const expired = useSignIn((signIn) => signIn.expired);
  return (
    <DialogFrame
      open={expired}
      title="Session expired"
      width="small"
      onClose={() => useSignIn.setState({ expired: false })}
      main={{ label: "Refresh page", run: () => void startSignIn() }}
    >
      Session expired. Refresh page to continue using the site?
    </DialogFrame>
  );
}

/** Says why a sign-in from the open app has led to nothing. */
export function SignInFailed() {
  const problem = useSignIn((signIn) => signIn.problem);
  return (
    <DialogFrame
      open={problem !== null}
      title="Signing in failed"
      width="small"
      onClose={() => useSignIn.setState({ problem: null })}
      main={{ label: "Try again", run: () => void startSignIn() }}
    >
      {problem?.reason} {problem?.advice}
    </DialogFrame>
  );
}

/** Keeps calls from reaching another subscription than the one on the screen, or from being sent in another's name. */
export function SessionReplaced() {
  const replaced = useSignIn((signIn) => signIn.replaced);
  const person = replaced?.person;
  return (
    <DialogFrame
      open={replaced?.isRead === false}
      title={person ? "Signed in as another person" : "Signed in to another subscription"}
      width="small"
      onClose={() => useSignIn.setState({ replaced: replaced && { ...replaced, isRead: true } })}
      main={{ label: "Reload", run: () => window.location.reload() }}
    >
      {person
        ? `${person} has signed in in another window.`
        : "You have signed in to another subscription, perhaps in another window."}{" "}
      This page sends no calls until you reload it. What you have entered stays until then.
    </DialogFrame>
  );
}
