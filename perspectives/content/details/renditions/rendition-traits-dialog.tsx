import { TraitValues } from "#content/attributes";
import { DialogFrame } from "#shell/widgets";
import type { Rendition } from "./rendition.ts";

interface RenditionTraitsDialogProps {
  rendition: Rendition;
  onClose(): void;
}

/** The trait instances of a rendition, read-only. */
export default function RenditionTraitsDialog({ rendition, onClose }: RenditionTraitsDialogProps) {
  const { name, traits } = rendition;
  return (
    <DialogFrame open width="large" title="Rendition Traits" closeLabel="Close" onClose={onClose}>
      {Object.keys(traits).length === 0 ? <p>{name} has no traits.</p> : <TraitValues traits={traits} />}
    </DialogFrame>
  );
}
