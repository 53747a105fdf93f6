interface Group {
  id: string;
  iconCls: string;
  titleKey: string;
  buttons: string;
}

/** A group of buttons that fold into one when the toolbar is narrow. */
function group({ id, iconCls, titleKey, buttons }: Group): string {
  const buttonList = buttons.replaceAll(' ', ';');
  return `${JSON.stringify({ type: 'COLLAPSE', id, iconCls, titleKey, buttonList })} ${buttons}`;
}

/** For a mail. Names without a button are left out, so the host can leave out plug-ins. */
export const defaultToolbar = [
  'undo redo formatmatch removeformat',
  'fontfamily | fontsize | paragraph',
  group({
    id: 'fontgroup',
    iconCls: 'e_i_group_font',
    titleKey: 'editor.group.font',
    buttons: 'bold italic underline strikethrough forecolor backcolor',
  }),
  group({
    id: 'paragraphgroup',
    iconCls: 'e_i_group_paragraph',
    titleKey: 'editor.group.paragraph',
    buttons: 'bullist numlist lineheight justify textindent decreaseindent increaseindent',
  }),
  group({
    id: 'insertgroup',
    iconCls: 'e_i_group_insert',
    titleKey: 'editor.group.insert',
    buttons: 'imageupload inserttable link horizontal spellcheck more',
  }),
].join(' | ');
