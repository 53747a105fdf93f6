import type { TemplateType } from 'corvane-core-sdk';
import { useFormBackups } from '#web/hooks/index.ts';
import type { KeptTemplate } from './templateContent.ts';

interface TemplateBackup {
  id: string;
  kept?: KeptTemplate;
}

/** Finds what was typed into templates before their window ended without warning. */
export function useTemplateBackups() {
  const { read, list } = useFormBackups();

  const find = async (id: string): Promise<TemplateBackup> => ({
    id,
    kept: await read<KeptTemplate>(id),
  });

  /** The latest one of a template that is made from a mail. Each of them has a backup of its own. */
  async function findFromMail(isWanted: (draft: KeptTemplate['draft']) => boolean | undefined) {
    for (const id of await list('template:mail')) {
      const backup = await find(id);
      if (backup.kept && isWanted(backup.kept.draft)) return backup;
    }
    return undefined;
  }

  return {
    findOfStored: (templateId: string, asCopy: boolean) =>
      find(`template:${asCopy ? 'copy:' : ''}${templateId}`),

    async findOfMail(mailIds: readonly string[]): Promise<TemplateBackup> {
      const earlier = await findFromMail((draft) =>
        draft?.mailIds?.some((id) => mailIds.includes(id)),
      );
      return earlier ?? { id: `template:mail:${crypto.randomUUID()}` };
    },

    /** A new template also goes on with one from a mail, which may have been sent or deleted since. */
    async findOfNew(type: TemplateType): Promise<TemplateBackup> {
      const own = await find(`template:new:${type}`);
      if (own.kept) return own;
      return (await findFromMail((draft) => (draft?.type ?? 'personal') === type)) ?? own;
    },
  };
}
