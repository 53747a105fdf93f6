/*
 * Renders the settings page that lists the keyboard shortcuts and holds the switch for confirming
 * a send. The rows are worked out on render from the commands in AppCommand and the bindings that
 * the shortcuts controller reports for them. The switch reads and writes a local state key
 * directly, so a change takes effect without a save step.
 */
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { LocalStateKey, useLocalState } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AppCommand, useShortcutsController } from '#web/service/keyboardShortcuts/index.ts';
import {
  SettingsBlockTitleV2,
  SettingsFormItemV2,
  SettingsHint,
  SettingsPage,
  SettingsSwitch,
} from '../frame/index.ts';

type Shortcut = { title: string; description: string; shortcut: ReactNode };

const List = styled.ul`
  margin: 0;
  padding: 0;
  list-style: none;

  li {
    display: flex;
    align-items: center;
    justify-content: space-between;
    gap: 24px;
    padding: 12px 0;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  }

  kbd {
    padding: 2px 8px;
    border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
    border-radius: ${({ theme }) => theme.radiusTertiary};
    background: ${({ theme }) => theme.colorBackgroundSecondary};
    font: inherit;
    white-space: nowrap;
  }
`;

function ShortcutItem({ title, description, shortcut }: Shortcut) {
  return (
    <li>
      <div>
        {title}
        <SettingsHint>{description}</SettingsHint>
      </div>
      <kbd>{shortcut}</kbd>
    </li>
  );
}

/**
 * The translated title serves as the React key, so two listed commands must not share a title.
 */
function ShortcutList({ items }: { items: readonly Shortcut[] }) {
  return (
    <List>
      {items.map((item) => (
        <ShortcutItem key={item.title} {...item} />
      ))}
    </List>
  );
}

export function ShortcutSetting() {
  const { t } = useTranslation();
  const { shortcuts, convertKeyboardShortcutToReadable } = useShortcutsController();
  const singlePress = useLocalState(LocalStateKey.ComposeShortcutSinglePressSend);
  // A command without a binding returns an empty array, which flatMap removes, so it gets no row.
  // Where a command has several bindings, the first one is shown.
  const items = Object.values(AppCommand).flatMap((command) => {
    const [info] = shortcuts.getKeybindingInfoByCommand(command);
    if (!info) return [];
    return {
      title: t(`setting.shortcut.${command}`),
      description: t(`setting.shortcut.${command}.description`),
      shortcut: convertKeyboardShortcutToReadable(info.keybinding),
    };
  });

  // The stored flag says that a single press sends, the opposite of what the switch asks, so it is
  // negated both on reading and on writing: turning the switch off stores true. With one negation
  // alone, a click would store the value already held.
  const content = (
    <>
      <ShortcutList items={items} />
      <SettingsBlockTitleV2>{t('setting.shortcut.sending')}</SettingsBlockTitleV2>
      <SettingsFormItemV2
        label={t('setting.shortcut.confirmSend')}
        description={t('setting.shortcut.confirmSend.description')}
        showDivider={false}
      >
        <SettingsSwitch
          checked={!singlePress.value}
          onChange={(isOn) => singlePress.setValue(!isOn)}
        />
      </SettingsFormItemV2>
    </>
  );
  return <SettingsPage title={t('setting.shortcut.title')} content={content} />;
}
