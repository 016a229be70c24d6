import { IconButton, OutlinedInput, styled, Typography } from "@mui/material";
import { CaretDownIcon, CaretUpIcon, XIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import type { DesktopBridge, FindRequest } from "#shell/desktop";

const Bar = styled("search")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 4,
  height: "100%",
  padding: "0 10px",
  background: theme.vars.palette.surface,
  "& .MuiOutlinedInput-root": { flex: 1, paddingRight: 10, marginRight: 4 },
  "& output": { color: theme.vars.palette.soft, whiteSpace: "nowrap" },
}));

/** The number of matches while no search is active. */
const noSearch = -1;

/** The bar that the desktop host opens over a window to find text in it. */
export default function FindBar() {
  const { DesktopBridge: bridge } = window;
  return bridge ? (
    <Search bridge={bridge} />
  ) : (
    <Typography sx={{ p: 4 }}>The find bar needs the desktop app.</Typography>
  );
}

function Search({ bridge }: { bridge: DesktopBridge }) {
  const [searchString, setSearchString] = useState("");
  const [current, setCurrent] = useState(0);
  const [total, setTotal] = useState(noSearch);

  useEffect(() => {
    bridge.setCurResult((_event, value) => setCurrent(value));
    bridge.setTotalResult((_event, value) => setTotal(value));
  }, [bridge]);

  const ask = (action: FindRequest["action"], text = searchString) =>
    void bridge.invoke("searchInPage", { action, searchString: text });

  return (
    <Bar
      onKeyDown={(event) => {
        if (event.key === "Enter") ask(event.shiftKey ? "prev" : "next");
        if (event.key === "Escape") ask("close");
      }}
    >
      <OutlinedInput
        autoFocus
        value={searchString}
        slotProps={{ input: { "aria-label": "Find in the window" } }}
        onChange={({ target }) => {
          setSearchString(target.value);
          ask("search", target.value);
        }}
        endAdornment={<output>{total !== noSearch && `${current} of ${total}`}</output>}
      />
      <IconButton aria-label="Previous match" disabled={total < 1} onClick={() => ask("prev")}>
        <CaretUpIcon size={16} />
      </IconButton>
      <IconButton aria-label="Next match" disabled={total < 1} onClick={() => ask("next")}>
        <CaretDownIcon size={16} />
      </IconButton>
      <IconButton aria-label="Close" onClick={() => ask("close")}>
        <XIcon size={16} />
      </IconButton>
    </Bar>
  );
}
