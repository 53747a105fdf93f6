/*
 * Describes the display page as data: blocks of fields, each tied to a member of the page's
 * settings, which the settings frame turns into controls. Single fields are hidden by their
 * visible function, depending on the feature set, the server's abilities, the language or another
 * setting. Only the calendar block can be left out as a whole. Nothing is read or saved here.
 */
import { MailExpandMode } from 'corvane-interface';
import { dayjs } from 'corvane-utils';
import { useFeatureSet, useServerAbility } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MailSplitMode } from '#web/modules/mail/index.ts';
import {
  getMailListPageSizeOptionDesc,
  MailListPageSizeOptions,
} from '#web/service/mailList/index.ts';
import { fieldsOf, type SettingsBlock } from '../frame/index.ts';
import type { DisplayData } from './displayData.ts';
import { EditorFontInput } from './EditorFontInput.tsx';

/**
 * The type argument is given once here, so all the fields below are declared against the same data
 * type.
 */
const { select, toggle, member } = fieldsOf<DisplayData>();

/**
 * Day numbers as dayjs counts them, with Sunday as 0: the select offers Saturday, Sunday and
 * Monday, in this order.
 */
const weekStarts = [6, 0, 1];

export function useDisplayBlocks(): SettingsBlock<DisplayData>[] {
  const { t, i18n } = useTranslation();
  // A missing pagination flag counts as off, which hides the page size. A missing calendar flag
  // leaves the calendar block in.
  const { enableMailListPagination = false, disableCalendarEntrance } = useFeatureSet();
  const { mailPageDensity } = useServerAbility();
  // Shared by the fields for expanding mails and for bubbles, which show only while sessionMode is
  // on.
  const inConversations = { visible: ({ sessionMode }: DisplayData) => sessionMode };

  // The avatar member holds the opposite of what its toggle shows: a stored true for hiding is a
  // toggle that is off. The name choice is stored as the strings '1' and '0', so numbers would
  // match no option.
  const list = [
    select(
      'pageDensity',
      'setting.quick.density',
      [
        { value: 'COMFORTABLE', label: t('setting.quick.density.comfortable') },
        { value: 'COMPACT', label: t('setting.quick.density.compact') },
      ],
      { visible: () => mailPageDensity },
    ),
    toggle('showSummary', 'setting.quick.summary'),
    toggle('hideAvatarInMailList', 'setting.quick.avatars', { inverted: true }),
    select('priorDisplayNameRcpType', 'setting.display.names', [
      { value: '1', label: t('setting.display.names.contacts') },
      { value: '0', label: t('setting.display.names.mail') },
    ]),
    select(
      'mailListPageSizeV2',
      'settings.copy.mail.mail043016',
      MailListPageSizeOptions.map((value) => ({
        value,
        label: getMailListPageSizeOptionDesc(value, t),
      })),
      { visible: () => enableMailListPagination },
    ),
  ];
  // The reading pane has just the two modes to which completeDisplay reduces the stored one, so
  // its value has a matching option.
  const reading = [
    select('mailSplitModeV5', 'setting.display.readingPane', [
      { value: MailSplitMode.Beside, label: t('setting.display.readingPane.beside') },
      { value: MailSplitMode.None, label: t('setting.display.readingPane.over') },
    ]),
    toggle('sessionMode', 'setting.quick.conversations', {
      description: t('setting.quick.conversations.desc'),
    }),
    select(
      'mailExpandMode',
      'setting.display.expand',
      [
        { value: MailExpandMode.First, label: t('mail.session.expand.first') },
        { value: MailExpandMode.Unread, label: t('mail.session.expand.unread') },
        { value: MailExpandMode.All, label: t('mail.session.expand.all') },
        { value: MailExpandMode.None, label: t('mail.session.expand.none') },
      ],
      inConversations,
    ),
    toggle('sessionItemBubble', 'setting.display.bubbles', inConversations),
    select('attachmentPosition', 'setting.display.attachments', [
      { value: 'TOP', label: t('setting.display.attachments.top') },
      { value: 'BOTTOM', label: t('setting.display.attachments.bottom') },
    ]),
    select('attachmentPreviewOpenMode', 'setting.display.preview', [
      { value: 'MODAL', label: t('setting.display.preview.dialog') },
      { value: 'NEW_TAB', label: t('setting.display.preview.tab') },
    ]),
  ];
  // The font is one member edited with three selects, hence a custom field. Its control receives
  // the whole object and reports a whole one, so the three parts are saved together.
  const font = member('editorFont', {
    type: 'custom',
    labelI18nKey: 'setting.display.font',
    render: ({ value, onChange }) => <EditorFontInput value={value} onChange={onChange} />,
  });
  // The weekday names come from dayjs: 6 is moved to the Saturday of the current week and
  // formatted as its full name. The date itself doesn't matter.
  const calendar = [
    select(
      'weekStart',
      'setting.display.weekStart',
      weekStarts.map((value) => ({ value, label: dayjs().day(value).format('dddd') })),
    ),
    toggle('showCancelledEvents', 'setting.display.cancelledEvents'),
    toggle('showRejectedEvents', 'setting.display.declinedEvents'),
    // The calendar shows them in Chinese only.
    toggle('showLunarInfo', 'setting.display.lunarDates', {
      // The prefix covers regional codes such as zh-CN and zh-TW as well as plain zh.
      visible: () => i18n.language.startsWith('zh'),
    }),
  ];

  const blocks: SettingsBlock<DisplayData>[] = [
    { key: 'list', titleI18nKey: 'setting.display.list', fields: list },
    { key: 'reading', titleI18nKey: 'setting.display.reading', fields: reading },
    { key: 'writing', titleI18nKey: 'setting.display.writing', fields: [font] },
  ];
  // Leaving out the block only hides its fields. Their members, such as weekStart, are still part
  // of the page's data.
  if (disableCalendarEntrance) return blocks;
  return [...blocks, { key: 'calendar', titleI18nKey: 'shell.module.calendar', fields: calendar }];
}
