import { useInputMenu } from 'corvane-component';
import { useViewTagMailsMenuAction } from '../useViewTagMailsMenuAction.ts';
import { MailTagSelectV2 } from './MailTagSelectV2.tsx';
import type { MultipleTagSelection, TagSelectOptions } from './tagSelectProps.ts';

type ToolbarTagSelectProps = TagSelectOptions &
  Pick<MultipleTagSelection, 'onSelect'> & {
    /** Closes the menu around after a choice, which would otherwise cover the command's progress. */
    closesMenu?: boolean;
  };

/** The picker for tagging mail. Pass `elevated={false}` inside a popup that has its own frame. */
export function MailToolbarTagSelect({ closesMenu, onSelect, ...props }: ToolbarTagSelectProps) {
  const menu = useInputMenu();
  const viewMails = useViewTagMailsMenuAction();
  return (
    <MailTagSelectV2
      selectMode={{ mode: 'multiple' }}
      tagMenuExtraAction={
        viewMails && {
          ...viewMails,
          onClick(tag) {
            viewMails.onClick(tag);
            menu?.close();
          },
        }
      }
      showCreateTagEntry
      enableDeleteTag
      elevated
      {...props}
      onSelect={(tagIds: readonly string[]) => {
        onSelect(tagIds);
        if (closesMenu) menu?.close();
      }}
    />
  );
}
