import { styled } from "@mui/material";

/** Holds a list in a dialog, as high as the window allows. */
export const DialogList = styled("div")({ display: "flex", height: "min(460px, 60vh)" });
