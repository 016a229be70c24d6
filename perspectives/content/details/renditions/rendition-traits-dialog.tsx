/*
 * Shows the traits that came with the given rendition, or a sentence in their place when `traits`
 * has no keys. It has to be an object, since `Object.keys` throws on null and undefined.
 */
import { TraitValues } from "#content/attributes";
import type { Rendition } from "#content/renditions";
import { DialogFrame } from "#shell/widgets";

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
