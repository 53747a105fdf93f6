import {
  CancelMarkIcon,
  CheckCircleFilledIcon,
  CompleteIcon,
  MarkCheckedIcon,
  MarkIcon,
} from 'corvane-component';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MailMenuActions, MenuAction } from '../../commands/index.ts';
import { MailMarkTrigger } from '../../shared/toolbar/toolbarParts.tsx';
import type { HeaderActionItem } from '../header/HeaderActions.tsx';
import { getSessionFlagByTagList } from './flagState.ts';
import { afterSuccess, renderIconItem, toActionItems } from './menuItems.tsx';

const stateIcons = {
  none: <MarkIcon size={16} />,
  'follow-up': (
    <MailMarkTrigger data-mark="ChangeToFollowUpMatter">
      <MarkCheckedIcon size={16} />
    </MailMarkTrigger>
  ),
  complete: (
    <MailMarkTrigger data-mark="ChangeToCompleteMatter">
      <CheckCircleFilledIcon size={16} />
    </MailMarkTrigger>
  ),
};

/** The flag commands of a mail or conversation, and the button that shows the flag and sets the next. */
export function useFlagActions(commands: MailMenuActions, tagList: readonly string[]) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const announce = () =>
    void message.success({ content: t('mail.mark.tag.success'), key: 'outcome' });
  const withToast = (command: MenuAction, icon: MenuAction['icon']): MenuAction => ({
    ...command,
    icon,
    action: afterSuccess(command.action, announce),
  });

  const flag = getSessionFlagByTagList(tagList);
  const followUp = withToast(commands.markFollowUp, <MarkIcon size={16} />);
  const complete = withToast(commands.markComplete, <CompleteIcon size={16} />);
  const clear = {
    ...withToast(commands.clearFlag, <CancelMarkIcon size={16} />),
    title: t(flag === 'complete' ? 'mail.flag.cancel.complete' : 'mail.flag.cancel.followup'),
  };
  const flagButton = toActionItems(flag === 'follow-up' ? complete : followUp).map(
    (button): HeaderActionItem => ({
      ...button,
      key: 'flag',
      icon: stateIcons[flag ?? 'none'],
      dropdown: { menu: flag && { items: () => [renderIconItem(clear)] } },
    }),
  );
  return { followUp, complete, clear, flagButton };
}
