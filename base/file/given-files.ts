/**
 * The files that somebody has chosen or dropped. A Mac writes "ä" in their names as "a" and two dots, in which nobody
 * would find it again.
 */
export const givenFiles = (files: Iterable<File> | null | undefined): File[] =>
  Array.from(files ?? [], (file) => {
    const name = file.name.normalize();
    const { type, lastModified } = file;
    return name === file.name ? file : new File([file], name, { type, lastModified });
  });
