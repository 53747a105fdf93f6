/*
 * Lets the user publish the account's calendar as a link, copy that link, replace it or stop
 * publishing. A reactive model supplies the link, the loading state and the error. The buttons
 * call the model and pass its result to check, and the view then follows from whatever link the
 * model holds. Replacing and closing ask for confirmation first, whereas creating a first link
 * does not.
 */
import type { ButtonProps, InputRef } from 'antd';
import { CorVaneButton, useReactiveValue, useRunningFn } from 'corvane-component';
import { useRef } from 'react';
import { useCoreSDK, useFirstFocus } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  createAccountPage,
  Loading,
  SettingsDescription,
  SettingsFormItemV2,
  SettingsInline,
  SettingsInput,
  SettingsLoadError,
  SettingsPage,
  useSettingsFeedback,
} from '../frame/index.ts';

/**
 * Spreads the model's current value beside the model itself, so the component can render the state
 * and call the actions from one object.
 */
function useInternetCalendarModel() {
  const model = useCoreSDK().settingsSDK.getInternetCalendarRM();
  return { model, ...useReactiveValue(model).value };
}

/**
 * Focusing the field selects the whole link, so it is ready to be copied from the keyboard as
 * well.
 */
function CalendarLink({ url, takesFocus }: { url: string; takesFocus: boolean }) {
  const field = useFirstFocus<InputRef>(takesFocus);
  return (
    <SettingsInput readOnly ref={field} value={url} onFocus={({ target }) => target.select()} />
  );
}

function CreateButton({ takesFocus, ...props }: ButtonProps & { takesFocus: boolean }) {
  const { t } = useTranslation();
  const button = useFirstFocus<HTMLButtonElement>(takesFocus);
  return (
    <CorVaneButton {...props} ref={button} type="primary">
      {t('setting.internetCalendar.create')}
    </CorVaneButton>
  );
}

function InternetCalendar() {
  const { t } = useTranslation();
  const { check, confirm, copy } = useSettingsFeedback();
  const { model, calendarUrl, isLoading, error } = useInternetCalendarModel();
  /** The link takes the place of the button that creates it, and the other way round. */
  const hasChanged = useRef(false);
  // Serves both creating and replacing. The question is asked only when a link already exists,
  // because replacing destroys the old one.
  const [isCreating, create] = useRunningFn(async () => {
    const question = t('setting.internetCalendar.renew.confirm');
    if (calendarUrl && !(await confirm(question, t('setting.internetCalendar.renew')))) return;
    // Set before the call, so that the link or button that appears when the model changes takes
    // the focus from the control that vanished. It starts as false, which keeps the page from
    // grabbing focus when it first opens, and a declined question returns before reaching this
    // line.
    hasChanged.current = true;
    check(await model.createNewAndDestroyOldInternetCalendar());
  });
  // Closing always asks first. On success the link goes away and the create button takes its
  // place; on failure check gets the error and the view still follows the model.
  const [isClosing, close] = useRunningFn(async () => {
    const question = t('setting.internetCalendar.close.confirm');
    if (!(await confirm(question, t('setting.internetCalendar.close')))) return;
    hasChanged.current = true;
    check(await model.destroyInternetCalendar());
  });

  // Loading is tested before the error, so an error the model still holds during loading is not
  // shown.
  if (isLoading) return <Loading />;
  if (error) return <SettingsLoadError error={error} reload={() => model.reload()} />;
  return (
    <>
      <SettingsDescription>{t('setting.internetCalendar.description')}</SettingsDescription>
      {calendarUrl ? (
        <>
          <SettingsFormItemV2 label={t('setting.internetCalendar.url')} showDivider={false}>
            <SettingsInline style={{ flexWrap: 'nowrap' }}>
              <CalendarLink url={calendarUrl} takesFocus={hasChanged.current} />
              <CorVaneButton type="primary" onClick={() => copy(calendarUrl)}>
                {t('common.copy')}
              </CorVaneButton>
            </SettingsInline>
          </SettingsFormItemV2>
          <SettingsFormItemV2 label={null} showDivider={false}>
            <SettingsInline>
              <CorVaneButton disabled={isCreating} onClick={create}>
                {t('setting.internetCalendar.renew')}
              </CorVaneButton>
              <CorVaneButton danger disabled={isCreating} onClick={close}>
                {t('setting.internetCalendar.close')}
              </CorVaneButton>
            </SettingsInline>
          </SettingsFormItemV2>
        </>
      ) : (
        <CreateButton
          takesFocus={hasChanged.current}
          loading={isCreating}
          disabled={isClosing}
          onClick={create}
        />
      )}
    </>
  );
}

export const InternetCalendarSettings = createAccountPage(
  'setting.menu.laboratory.internetCalendar',
  (page: AccountPageProps) => <SettingsPage {...page} content={<InternetCalendar />} />,
);
