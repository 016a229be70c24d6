import { Suspense, useState } from "react";
import { OpenDialog, onDemand } from "#shell/widgets";
import { FormsModelerList } from "./list/forms-list.tsx";

const FormModeler = onDemand(() => import("./modeler/form-modeler.tsx"));

/** The forms perspective: the list, or the draft that is open in its place. */
export default function Forms() {
  const [localReference, setLocalReference] = useState<string>();
  // A form that was slow to load doesn't take the place of a new one.
  const openFromList = (loaded: string) => setLocalReference((present) => present ?? loaded);
  return (
    <>
      {localReference ? (
        <Suspense>
          <FormModeler key={localReference} localReference={localReference} onOpen={setLocalReference} />
        </Suspense>
      ) : (
        <FormsModelerList onOpen={openFromList} />
      )}
      <OpenDialog />
    </>
  );
}
