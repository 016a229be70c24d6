import { useState } from "react";
import { useAppContext } from "#shell/context";
import { agreeToStorage, isPlatformAddress } from "#shell/net";
import { useStart } from "#shell/start";
import { ConfirmationDialog } from "#shell/widgets";

/** Asks before the token goes to a content storage that only the configuration names. */
export function StorageQuestion() {
  // The platform may name the same storage.
  const isPlatformKnown = useStart(({ initialised }) => initialised);
  const address = useAppContext(({ config }) => config.library.css_private_url);
  const [answered, setAnswered] = useState("");
  const isWebAddress = /^https?:/i.test(address) && URL.canParse(address);
  if (!isPlatformKnown || address === answered || !isWebAddress || isPlatformAddress(address)) return null;
  const { host, origin } = new URL(address);
  const answer = (isAgreed: boolean) => {
    if (isAgreed) agreeToStorage(address);
    setAnswered(address);
  };
  return (
    <ConfirmationDialog
      dialogOpen
      title={`Send your access token to ${host}`}
      buttonCaption="Send"
      onDialogClose={answer}
    >
      <p>
        The configuration names {origin} as a content storage. Neither the platform nor this installation
        does. Downloads from there need your access token, and whoever runs that host can act in your name
        with it.
      </p>
      <p>If you cancel, they fail, and you are asked again when the app starts.</p>
    </ConfirmationDialog>
  );
}
