/*
 * Shows the black or the white list of an account and lets the user add, remove or clear entries.
 * `BlackWhiteList` gets the model and shows a loading or error state until there is something to
 * work with. `Entries` then renders the table and keeps the ticks, while `AddEntryForm` checks and
 * adds. Changes go through the model, whose `datalist` supplies the shown entries and the check
 * for duplicates.
 */
import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { BlackWhiteListType } from 'corvane-core-sdk';
import { trimAddress } from 'corvane-spec';
import { createSerialQueue } from 'corvane-utils';
import { type SubmitEvent, useState } from 'react';
import { useBlackWhiteListModel, useShowError, useTrackUnsavedEdits } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  actionsColumn,
  createAccountPage,
  SettingsDescription,
  SettingsEmpty,
  SettingsFieldError,
  SettingsInline,
  SettingsInput,
  SettingsLoadError,
  SettingsLoading,
  SettingsPage,
  SettingsTable,
  SettingsToolbar,
  useSettingsFeedback,
} from '../frame/index.ts';
import { checkInputValueValid, isListed } from './checkInputValueValid.ts';

const titles = {
  black: 'setting.mailSetting.blacklist.blacklistHeader',
  white: 'setting.mailSetting.whitelist.whitelistHeader',
} as const;

type ListModel = NonNullable<ReturnType<typeof useBlackWhiteListModel>>;

function AddEntryForm({ list }: { list: ListModel }) {
  const { t } = useTranslation();
  const showError = useShowError();
  const [text, setText] = useState('');
  const [problem, setProblem] = useState<string>();
  // The button beside the field is easy to overlook.
  useTrackUnsavedEdits(text.trim() !== '');
  // `useState` keeps one queue for the life of the form. A new queue at each render would let two
  // quick additions overtake each other.
  const [inOrder] = useState(createSerialQueue);
  const [isAdding, add] = useRunningFn((entry: string) =>
    inOrder(async () => {
      const added = await list.add(entry);
      if (added.isOk()) return;
      setText((typed) => typed || entry);
      // By then, another one may be in the field.
      const reason = added.value.message || t('setting.failedToSaveMsg');
      showError({ ...added.value, message: `${entry}: ${reason}` }, 'setting.failedToSaveMsg');
    }),
  );

  function submit(event: SubmitEvent) {
    // Without this, the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (checkInputValueValid(text, list.datalist)) {
      // Empties the field before the request, so the next entry can be typed at once. `text` in
      // this call still holds the old value, because the new state arrives with the next render.
      setText('');
      return void add(trimAddress(text));
    }
    // Refused input is either listed already or not a valid entry, so the reason is worked out
    // here for the message.
    const isDuplicate = isListed(text, list.datalist);
    setProblem(t(isDuplicate ? 'setting.senderList.duplicate' : 'setting.senderList.invalid'));
  }

  return (
    <form onSubmit={submit} style={{ flex: '1 1 400px' }}>
      <SettingsInline>
        <SettingsInput
          aria-label={t('setting.senderList.entry')}
          placeholder={t('setting.senderList.placeholder')}
          title={t('setting.senderList.placeholder')}
          style={{ flex: '1 1 300px', maxWidth: 320 }}
          status={problem ? 'error' : undefined}
          value={text}
          onChange={({ target }) => {
            setText(target.value);
            setProblem(undefined);
          }}
        />
        {/* While it is loading, Enter does nothing, and the next one may be typed already. */}
        <CorVaneButton type="primary" htmlType="submit" loading={isAdding && !text}>
          {t('misctext.add')}
        </CorVaneButton>
      </SettingsInline>
      <div style={{ minHeight: 24, paddingTop: 2 }}>
        {problem && <SettingsFieldError>{problem}</SettingsFieldError>}
      </div>
    </form>
  );
}

function Entries({ list, dataType }: { list: ListModel; dataType: BlackWhiteListType }) {
  const { t } = useTranslation();
  const { check, confirm } = useSettingsFeedback();
  const [ticked, setTicked] = useState<string[]>([]);
  // Ticks can outlive their entries when the list changes. With `a` and `b` ticked and a list of
  // `b` and `c`, the selection is `b`, so the count and the removal leave `a` out.
  const selected = ticked.filter((entry) => list.datalist.includes(entry));
  const listName = t(titles[dataType]);

  // Serves both the link in a row and the button for the selection. One entry is named in the
  // question; for more, their number is given.
  async function remove(entries: string[]) {
    const [entry = ''] = entries;
    const question =
      entries.length === 1
        ? t('setting.senderList.remove.sender', { entry, listName })
        : t('setting.senderList.remove.confirm', { count: entries.length, listName });
    // A declined question or a failed deletion returns before the ticks are touched, so the
    // selection stays for another try.
    if (!(await confirm(question, t('misctext.remove')))) return;
    if (!check(await list.delete(entries), 'misctext.removeFailure')) return;
    // Works on the current ticks, because the user may have changed them during the request: with
    // `a` and `b` ticked, removing `a` leaves `b`.
    setTicked((current) => current.filter((entry) => !entries.includes(entry)));
  }
  async function clear() {
    const question = t('setting.senderList.clear.confirm', { listName });
    if (!(await confirm(question, t('setting.senderList.clear')))) return;
    if (check(await list.clear(), 'misctext.removeFailure')) setTicked([]);
  }

  const renderRemove = (entry: string) => (
    <CorVaneButton type="link" danger onClick={() => remove([entry])}>
      {t('misctext.remove')}
    </CorVaneButton>
  );
  return (
    <>
      <SettingsDescription>{t(`setting.senderList.${dataType}.description`)}</SettingsDescription>
      <SettingsToolbar style={{ alignItems: 'start', marginBottom: 0 }}>
        <AddEntryForm list={list} />
        {/* The margin is as high as the place for an error under the form. */}
        <SettingsInline style={{ marginBottom: 24 }}>
          <CorVaneButton disabled={selected.length === 0} onClick={() => remove(selected)}>
            {t('setting.senderList.removeSelected')}
          </CorVaneButton>
          <CorVaneButton disabled={list.datalist.length === 0} onClick={clear}>
            {t('setting.senderList.clear')}
          </CorVaneButton>
        </SettingsInline>
      </SettingsToolbar>
      <SettingsTable
        rowKey={(entry) => entry}
        dataSource={list.datalist}
        error={list.error}
        reload={list.reload}
        rowSelection={{
          selectedRowKeys: selected,
          onChange: setTicked,
          getCheckboxLabel: (entry) => entry,
        }}
        columns={[
          { key: 'entry', title: t('setting.senderList.entry'), ellipsis: true, render: String },
          actionsColumn(t, 130, renderRemove),
        ]}
        emptyContent={
          <SettingsEmpty
            title={t(`setting.senderList.${dataType}.empty`)}
            hint={t('setting.senderList.empty.hint')}
          />
        }
      />
    </>
  );
}

function BlackWhiteList({
  dataType,
  ...page
}: AccountPageProps & { dataType: BlackWhiteListType }) {
  const list = useBlackWhiteListModel(dataType);
  function renderContent() {
    // Entries that are already there win over loading and errors, so a reload doesn't take the
    // table or a half-typed address away; the table gets the error itself. An empty list that has
    // loaded still goes to `Entries`, which offers the form.
    const isEmpty = !list?.datalist.length;
    if (!list || (isEmpty && list.isLoading)) return <SettingsLoading />;
    if (isEmpty && list.error) return <SettingsLoadError error={list.error} reload={list.reload} />;
    return <Entries list={list} dataType={dataType} />;
  }
  return <SettingsPage {...page} content={renderContent()} />;
}

export const BlackList = createAccountPage(titles.black, (page) => (
  <BlackWhiteList {...page} dataType="black" />
));

export const WhiteList = createAccountPage(titles.white, (page) => (
  <BlackWhiteList {...page} dataType="white" />
));
