/*
 * Builds the ribbon with reply, reply all and forward for an imported mail, taking title and
 * action from one hook per command.
 */
import { ForwardIcon, FullReplyIcon, ReplyIcon } from 'corvane-component';
import { RibbonMenu } from '#web/components/index.ts';
import {
  usePSTMailForwardAction,
  usePSTMailReplyAction,
  usePSTMailReplyAllAction,
} from './replyActions.ts';
import type { PstMailReference } from './usePSTMailDetail.ts';

export function PSTMailDetailHeaderMenu(mail: PstMailReference) {
  // The hooks run inside the array literal, so the entries must stay unconditional to keep React's
  // hook order.
  const commands = [
    { key: 'reply', Icon: ReplyIcon, ...usePSTMailReplyAction(mail) },
    { key: 'reply-all', Icon: FullReplyIcon, ...usePSTMailReplyAllAction(mail) },
    { key: 'forward', Icon: ForwardIcon, ...usePSTMailForwardAction(mail) },
  ];
  const items = commands.map(({ key, title, Icon, action }) => ({
    key,
    title,
    icon: <Icon size={16} />,
    // An action can be absent, in which case the click does nothing.
    onClick: () => void action?.(),
  }));
  return <RibbonMenu groups={[{ key: 'reply-forward', items }]} />;
}
