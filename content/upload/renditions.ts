import type { StoredContent } from "#content/publications";
import { appContext } from "#shell/context";

/** What a new file or version says about its content. */
export function renditionsOf(name: string, content: StoredContent): Record<string, string>[] {
  const primary = { name, ...content, rendition_type: "primary" };
  if (content.source || appContext().config.library.viewer_generate_renditions === false) return [primary];
  // The older storage makes the viewer's rendition when it is told of it here.
  const viewer = {
    name: "Cantrix rendition",
    mime_type: "application/vnd.quennel+json",
    rendition_type: "secondary",
  };
  return [primary, viewer];
}
