/*
 * Provides the actions that recolor, remove and rename a tag. They share one set of tools, which
 * looks the tag up by id when the action is built; a tag that is unknown or of a barred kind gets
 * no action. The barred kinds differ from command to command, so they are tested in each place and
 * not in the lookup. The value the user enters, a color or a name, comes as the action's argument.
 */
import { failed, succeeded, useCoreSDK, useReportOutcome } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MenuAction } from '../../commands/menuAction.ts';
import { useGetNavigationData } from '../../shared/useGetNavigationData.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { withoutTraceId } from './withoutTraceId.ts';

type TagContext = { tagId?: string };

function useTagCommandTools() {
  const { getNavigationData } = useGetNavigationData();
  return {
    t: useTranslation().t,
    mailSDK: useCoreSDK().mailSDK,
    report: useReportOutcome(),
    // Without an id this gives undefined, just as for an unknown tag, so callers need a single
    // check.
    findTag: ({ tagId }: TagContext) => (tagId ? getNavigationData().tagsIdMap[tagId] : undefined),
  };
}

export function useChangeTagColorActionComposer() {
  const { t, mailSDK, report, findTag } = useTagCommandTools();

  function getAction(context: TagContext): MenuAction<{ color: string }> {
    const title = t('mail.nav.change.tag.color');
    const tag = findTag(context);
    // A POP account's tag can be recolored, although it can be neither removed nor renamed.
    if (!tag || tag.isSystem || tag.isBeebox) return { title };
    return {
      title,
      action: async ({ color }) =>
        report(withoutTraceId(await mailSDK.changeTagColor({ tagId: tag.id, color })), {
          failureKey: 'mail.nav.change.tag.color.fail',
        }),
    };
  }
  return { getAction };
}

export function useChangeTagColorAction(tagId: string | undefined) {
  useNavigation();
  return useChangeTagColorActionComposer().getAction({ tagId });
}

export function useRemoveTagAction(tagId: string | undefined): MenuAction {
  useNavigation();
  const { t, mailSDK, report, findTag } = useTagCommandTools();
  const title = t('mail.nav.menu.remove.tag');
  const tag = findTag({ tagId });
  // isBeebox is no obstacle here, in contrast to recoloring and renaming.
  if (!tag || tag.isSystem || tag.isPopAccount) return { title };
  return {
    title,
    action: async () =>
      report(withoutTraceId(await mailSDK.removeTag({ tagId: tag.id })), {
        failureKey: 'mail.remove.tag.err',
      }),
  };
}

export function useRenameTagActionComposer() {
  const { mailSDK, report, findTag } = useTagCommandTools();

  function getAction(context: TagContext): MenuAction<{ name: string }> {
    const tag = findTag(context);
    // The strictest of the checks: it also bars tags whose aiTagType is 'SYSTEM', even where
    // isSystem is false.
    if (!tag || tag.isSystem || tag.isBeebox || tag.isPopAccount || tag.aiTagType === 'SYSTEM') {
      return { title: '' };
    }
    return {
      title: '',
      async action({ name }) {
        if (!name) return failed;
        // An unchanged name counts as done without a request. The old name is trimmed for this:
        // with a stored " Work ", entering "Work" succeeds at once and leaves the tag as it was.
        if (name === tag.name.trim()) return succeeded;
        const result = await mailSDK.renameTag({ tagId: tag.id, name });
        return report(result, { failureKey: 'misctext.operate.fail' });
      },
    };
  }
  return { getAction };
}
