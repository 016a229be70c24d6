import { Button } from "@mui/material";
import { chooseFiles, fileToBase64 } from "#base/file";
import type { SignaturePlacement } from "#perspectives/services/clients/signature";
import { notify } from "#shell/context";
import { FieldGrid, FigureInput, StackedField } from "#shell/widgets";

/** The largest that a picked image starts on the page, in points. A higher one would go beyond the end of the page. */
const most = { width: 160, height: 80 };

const measures = [
  ["page", "Page"],
  ["x", "From the left"],
  ["y", "From the top"],
  ["width", "Width"],
  ["height", "Height"],
] as const;

interface SignatureImagePickerProps {
  value: SignaturePlacement | undefined;
  onChange(value: SignaturePlacement): void;
}

/** The image of the developer's signature, and its place in the document. */
export function SignatureImagePicker({ value, onChange }: SignatureImagePickerProps) {
  async function pick() {
    const [file] = await chooseFiles("image/png,image/jpeg");
    const image = file && (await readImage(file));
    if (image) onChange({ page: 1, x: 56, y: 700, ...value, ...image });
  }
  return (
    <>
      <div className="buttons">
        <Button onClick={pick}>Choose signature image</Button>
        {value && <img src={`data:image/*;base64,${value.image}`} alt="Your signature" height={32} />}
      </div>
      {value && (
        <FieldGrid
          columns={measures.length}
          sx={{ gridTemplateColumns: "repeat(auto-fit, minmax(110px, 1fr))" }}
        >
          {measures.map(([name, label]) => (
            <StackedField key={name} label={label}>
              {(field) => (
                <FigureInput
                  {...field}
                  unit={name === "page" ? undefined : "pt"}
                  value={value[name]}
                  onChange={(number = 0) => onChange({ ...value, [name]: number })}
                />
              )}
            </StackedField>
          ))}
        </FieldGrid>
      )}
    </>
  );
}

async function readImage(file: File) {
  const [image, bitmap] = await Promise.all([
    fileToBase64(file),
    createImageBitmap(file).catch(() => undefined),
  ]);
  if (!image || !bitmap) {
    const text = `Error reading ${file.name}, it will be ignored!`;
    console.log(text);
    notify("warning", text);
    return undefined;
  }
  const { width, height } = bitmap;
  bitmap.close();
  console.log(`Image width: ${width} and height: ${height}`);
  const scale = Math.min(1, most.width / width, most.height / height);
  return { image, width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
}
