import { Box, Button } from "@mui/material";
import { PaletteIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { chooseFiles } from "#base/file";
import {
  addAction,
  BusyButton,
  CheckInput,
  createList,
  DeletionDialog,
  deleteAction,
  editAction,
  type Form,
  FormDialog,
  type FormFields,
  type HeadCell,
  ListTable,
  PictureFrame,
  requiredText,
  StackedField,
  StackedRow,
  TextInput,
  useBusyKeys,
  useForm,
  usePicture,
  webAddress,
} from "#shell/widgets";
import {
  type Branding,
  changeBranding,
  checkLogoUrl,
  deleteBranding,
  loadBrandings,
  readBranding,
  saveBranding,
} from "./brandings.ts";
import { svgRatio } from "./svg-ratio.ts";

const list = createList<Branding>({ rowKey: "uuid", load: loadBrandings });

const row = { display: "flex", alignItems: "center", gap: 2 };

const StoredLogo = ({ logo, alt, height }: { logo: string; alt: string; height: number }) =>
  /^data:image\/svg|\.svg(?:$|[?#])/i.test(logo) ? (
    <Box
      sx={{
        flex: "none",
        width: height * svgRatio(logo),
        maxWidth: 6 * height,
        height,
        "& iframe": { display: "block", height, border: 0 },
      }}
    >
      <PictureFrame fills address={logo} name={alt || "Logo"} />
    </Box>
  ) : (
    logo && <img src={logo} alt={alt} height={height} />
  );

const headCells: HeadCell<Branding>[] = [
  {
    id: "product_name",
    label: "Product name",
    renderItem: ({ logo, product_name }) => (
      <Box sx={row}>
        <StoredLogo logo={logo} alt="" height={18} />
        {product_name}
      </Box>
    ),
  },
  { id: "email_alias", label: "E-mail alias" },
  { id: "help_link", label: "Help link", secondary: true },
  { id: "display_help_option", label: "Shows help", boolean: true },
];

export default function BrandingList() {
  return (
    <ListTable<Branding, undefined>
      list={list}
      headCells={headCells}
      names={{ one: "branding", many: "brandings" }}
      icon={PaletteIcon}
      emptyHint="Add one to give the service's pages and mails your own name and logo."
      actions={[
        addAction((onClose) => <BrandingDialog branding={readBranding({})} onClose={onClose} />),
        editAction((branding, onClose) => <BrandingDialog branding={branding} onClose={onClose} />),
        deleteAction((branding, onClose) => <BrandingDeleteDialog branding={branding} onClose={onClose} />),
      ]}
    />
  );
}

interface DialogProps {
  branding: Branding;
  onClose(): void;
}

function reloadOnSuccess(isDone: boolean): boolean {
  if (isDone) void list.reload();
  return isDone;
}

const BrandingDeleteDialog = ({ branding, onClose }: DialogProps) => (
  <DeletionDialog
    title="Delete branding"
    onDelete={(dialog) => dialog.closeIf(deleteBranding(branding.uuid).then(reloadOnSuccess))}
    onClose={onClose}
  >
    <p>Are you sure you want to permanently delete the branding customization?</p>
    <p>{branding.product_name}</p>
  </DeletionDialog>
);

const fields: FormFields<Branding> = {
  product_name: requiredText("Product name"),
  email_alias: { label: "E-mail alias" },
  help_link: webAddress("Help link"),
};

/** With the address of a new logo that isn't loaded yet. */
type Draft = Branding & { logoUrl: string };

const draftFields: FormFields<Draft> = {
  ...fields,
  logoUrl: {
    label: "Logo",
    check: (url) => (url.trim() ? 'Choose "Load" to take the logo from this address.' : undefined),
  },
};

function BrandingDialog({ branding, onClose }: DialogProps) {
  const form = useForm<Draft>({ ...branding, logoUrl: "" }, draftFields);
  return (
    <FormDialog
      form={form}
      title={branding.uuid ? `Edit ${branding.product_name}` : "Create branding"}
      verb={branding.uuid ? "Save" : "Create"}
      onSave={async (values, { signal, closeIf }) => {
        const isSaved = branding.uuid
          ? await changeBranding(form.began, values, fields, signal)
          : (await saveBranding(values, signal)).ok;
        return closeIf(reloadOnSuccess(isSaved));
      }}
      onClose={onClose}
    >
      <StackedRow form={form} name="product_name">
        {(field) => <TextInput {...field} autoFocus />}
      </StackedRow>
      <StackedRow form={form} name="email_alias">
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <div className="whole">
        <StackedRow form={form} name="help_link">
          {(field) => <TextInput {...field} />}
        </StackedRow>
        <CheckInput
          label="Show the help link"
          value={form.values.display_help_option}
          onChange={(shown) => form.set("display_help_option", shown)}
        />
      </div>
      <LogoField form={form} />
    </FormDialog>
  );
}

const ChosenLogo = ({ file }: { file: Blob }) => <img ref={usePicture(file)} alt="The logo" height={32} />;

function LogoField({ form }: { form: Form<Draft> }) {
  const { logo, imgBlob, logoUrl: url } = form.values;
  const busy = useBusyKeys();
  const [problem, setProblem] = useState<string>();
  function setLogo(file: File): void {
    form.set("imgBlob", file);
    form.set("imgName", file.name);
    form.set("logoUrl", "");
  }

  async function load() {
    const file = await checkLogoUrl(url.trim());
    setProblem(file.ok ? undefined : file.reason);
    if (file.ok) setLogo(file.data);
  }
  async function choose() {
    const [file] = await chooseFiles("image/*");
    if (!file) return;
    setProblem(undefined);
    setLogo(file);
  }
  return (
    <div className="whole">
      <StackedField id={form.idOf("logoUrl")} label="Logo" error={problem ?? form.errors.get("logoUrl")}>
        {(field) => (
          <Box sx={{ ...row, "& button": { flex: "none" } }}>
            {imgBlob ? <ChosenLogo file={imgBlob} /> : <StoredLogo logo={logo} alt="The logo" height={32} />}
            <TextInput
              {...field}
              placeholder="https://…"
              value={url}
              onChange={(typed) => form.set("logoUrl", typed)}
            />
            <BusyButton
              busy={busy.has("load")}
              disabled={url.trim() === ""}
              onClick={() => busy.during("load", load)}
            >
              Load
            </BusyButton>
            <Button disabled={busy.has("load")} onClick={choose}>
              Choose file
            </Button>
          </Box>
        )}
      </StackedField>
    </div>
  );
}
