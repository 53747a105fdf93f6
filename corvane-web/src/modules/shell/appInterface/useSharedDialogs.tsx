/*
 * Joins the contact folder dialog and the mail rule editor into one object, with their open
 * functions beside the nodes that have to be rendered for them to appear.
 */
import { useAddContactToFolders } from '#web/modules/people/index.ts';
import { useNewMailRuleEditor } from '#web/modules/settings/index.ts';

/** The dialogs that the application interface opens for any feature. Render `dialogNodes` once. */
export function useSharedDialogs() {
  const contactFolders = useAddContactToFolders();
  const mailRules = useNewMailRuleEditor();
  return {
    openAddContactToFoldersModal: contactFolders.openAddContactToFoldersModal,
    openMailRuleEditor: mailRules.openMailRuleEditor,
    dialogNodes: (
      <>
        {contactFolders.contextHolder}
        {mailRules.ctxHolder}
      </>
    ),
  };
}

/**
 * Derived from the hook, so a new open function there becomes part of this type by itself.
 */
export type SharedDialogs = Omit<ReturnType<typeof useSharedDialogs>, 'dialogNodes'>;
