import type { FormMetadata } from "#forms/client";
import { DialogFrame, openDialog } from "#shell/widgets";

/** Asks whether the service's version is to replace a draft with unsaved changes. Only "Replace" says yes. */
export const confirmReplaceDraft = ({ name }: FormMetadata): Promise<boolean> =>
  new Promise((resolve) =>
    openDialog((close) => {
      const answer = (replace: boolean) => {
        close();
        resolve(replace);
      };
      return (
        <DialogFrame
          open
          width="small"
          title={`Replace the draft of ${name}`}
          closeLabel="Keep the draft"
          onClose={() => answer(false)}
          main={{ label: "Replace", danger: true, run: () => answer(true) }}
        >
          <p>
            Your draft has changes that haven't been saved. Replacing it with the saved version discards them.
          </p>
        </DialogFrame>
      );
    }),
  );
