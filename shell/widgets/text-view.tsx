import { styled } from "@mui/material";
import { useEffect, useRef, useState } from "react";

const Text = styled("pre")({
  margin: 0,
  whiteSpace: "pre-wrap",
  overflowWrap: "anywhere",
  userSelect: "text",
});

/** Characters that show at first, and that follow whenever the end comes into view. */
const chunkLength = 50_000;

/** Shows plain text of any length, rendering more as the user scrolls. */
export function TextView({ text }: { text: string }) {
  const end = useRef<HTMLSpanElement>(null);
  const [shown, setShown] = useState({ text, length: chunkLength });
  if (shown.text !== text) setShown({ text, length: chunkLength });
  const { length } = shown;

  useEffect(() => {
    if (!end.current || length >= text.length) return;
    const observer = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) setShown({ text, length: length + chunkLength });
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [text, length]);

  return (
    <Text>
      {text.slice(0, length)}
      <span ref={end} />
    </Text>
  );
}
