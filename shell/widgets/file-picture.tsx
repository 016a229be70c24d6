import { useEffect, useState } from "react";
import { pictureAddress } from "#base/file";
import { usePicture } from "./use-picture.ts";

interface FilePictureProps {
  file: Blob;
  name: string;
  className?: string;
}

/** A picture in a file that anybody can have stored. An SVG file has a frame, whose height the caller sets. */
export const FilePicture = (props: FilePictureProps) =>
  props.file.type.startsWith("image/svg+xml") ? <FramedPicture {...props} /> : <PlainPicture {...props} />;

const PlainPicture = ({ file, name, className }: FilePictureProps) => (
  <img ref={usePicture(file)} alt={name} className={className} />
);

function FramedPicture({ file, name, className }: FilePictureProps) {
  const [address, setAddress] = useState("");
  useEffect(() => {
    let isShown = true;
    void pictureAddress(file).then((found) => isShown && setAddress(found));
    return () => {
      isShown = false;
    };
  }, [file]);
  return address && <PictureFrame address={address} name={name} className={className} />;
}

const frameStyle =
  "html, body { height: 100%; margin: 0 } img { display: block; max-width: 100%; max-height: 100%; margin: auto }";

const fillingStyle = "img { width: 100%; height: 100%; object-fit: contain }";

interface PictureFrameProps {
  address: string;
  name: string;
  /** Also enlarges a small picture to the size of the frame. */
  fills?: boolean;
  className?: string;
}

/**
 * Shows an SVG file that anybody can have stored. A few lines of it can stand for billions of shapes, and whoever draws them
 * hangs. Chromium draws a sandboxed frame in a process of its own, so the app goes on.
 */
export const PictureFrame = ({ address, name, fills, className }: PictureFrameProps) => (
  <iframe
    sandbox=""
    title={name}
    srcDoc={`<style>${frameStyle}${fills ? fillingStyle : ""}</style><img src="${address.replaceAll("&", "&amp;").replaceAll('"', "&quot;")}" alt="">`}
    className={className}
    // It would take the keys that close a preview.
    tabIndex={-1}
    style={{ width: "100%", pointerEvents: "none" }}
  />
);
