import { askToConfirm } from "#shell/widgets";

/** The newest version that the service has of a form. */
interface PresentForm {
  name: string;
  status?: string;
  updatedBy?: string;
}

/** Asks whether an imported form is to take the place of the service's. */
export function confirmReplaceForm({ name, status = "", updatedBy }: PresentForm): Promise<boolean> {
  const isPublished = status.toUpperCase() === "PUBLISHED";
  return askToConfirm({
    title: `Replace ${name}`,
    verb: "Replace",
    danger: !isPublished,
    content: (
      <>
        The service has a form with this name. Its newest version is {isPublished ? "published" : "a draft"}
        {updatedBy && ` and was last changed by ${updatedBy}`}.{" "}
        {isPublished
          ? "The imported form becomes a new draft of it."
          : "The imported form replaces that draft, which can't be undone."}
      </>
    ),
  });
}
