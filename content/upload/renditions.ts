import type { StoredContent } from "#content/publications";
import { appContext } from "#shell/context";

/** The `renditions` member of a new file or version. */
export function renditionsOf(name: string, content: StoredContent): Record<string, string>[] {
  const primary = { name, ...content, rendition_type: "primary" };
  if (content.source || appContext().config.library.viewer_generate_renditions === false) return [primary];
  // Generation v2 creates the viewer rendition if it is listed here.
  const viewer = {
    name: "Cantrix rendition",
    mime_type: "application/vnd.quennel+json",
    rendition_type: "secondary",
  };
  return [primary, viewer];
}
