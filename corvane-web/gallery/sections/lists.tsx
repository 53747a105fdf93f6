/*
 * Shows the parts that make up a list row, such as avatars, dates and check boxes, and then what
 * surrounds a list: loading, failure, banners and the main button of the navigation. The sample
 * names, the row style and the context menu entries are built once when the module loads. The
 * context menu needs two pieces that work together: the handler on the button passes event and
 * entries to openContextMenu, and a ContextMenuHost is rendered beside it.
 */
import {
  ContextMenuHost,
  CorVaneCheckbox,
  CorVaneMenuItem,
  CorVaneSubMenu,
  EditIcon,
  openContextMenu,
} from 'corvane-component';
import {
  AvatarSize,
  Banner,
  CorVaneButton,
  DateTimeDisplay,
  ErrorResult,
  ListLoading,
  ListReachEndLoading,
  MailAvatar,
  MailGroupAvatar,
  NavigationPrimaryButton,
  PhonePrivacyViewer,
} from '#web/components/index.ts';
import { composeMenuSections } from '#web/utils/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Lists and their rows';

/**
 * Split at bare commas, so a space after a comma would become part of the name. The names also
 * serve as React keys and must stay distinct. They cover two words, a single word and Chinese
 * characters.
 */
const names = 'Ada Byrne,Jonas Ek,王小明,Mei Tan,Omar Haddad,Ines Vidal,Lars,Priya Rao'.split(',');
/**
 * A plain object shared as inline style by the avatar, date and check box rows, so a change here
 * moves all of them.
 */
const row = { display: 'flex', alignItems: 'center', gap: 12 };

/**
 * Each array is one section, in the order shown: answering, filing and printing, deleting. The
 * items sit in arrays and therefore need keys. "Move to" nests its own entry, and Print shows the
 * disabled state.
 */
const items = composeMenuSections(
  [
    <CorVaneMenuItem key="reply" title="Reply" />,
    <CorVaneMenuItem key="forward" title="Forward" />,
  ],
  [
    <CorVaneSubMenu key="move" title="Move to">
      <CorVaneMenuItem key="invoices" title="Invoices" />
    </CorVaneSubMenu>,
    <CorVaneMenuItem key="print" title="Print" disabled />,
  ],
  [<CorVaneMenuItem key="delete" title="Delete" danger />],
);

/**
 * The dates are counted back from the moment of rendering, at 86,400,000 milliseconds a day, so 4
 * gives 345,600,000 milliseconds ago. Since 400 days is more than a leap year, the last one falls
 * in an earlier calendar year whenever the page is opened. The offset is a fixed 60 minutes and
 * does not follow summer time in Berlin. The second navigation button has no text, so its
 * aria-label is what names it.
 */
export function Section() {
  return (
    <>
      <Specimens title="In rows">
        <Specimen label="avatars">
          <div style={row}>
            {names.map((name) => (
              <MailAvatar key={name} displayName={name} />
            ))}
            <MailGroupAvatar />
          </div>
        </Specimen>
        <Specimen label="avatar sizes">
          <div style={row}>
            {Object.values(AvatarSize).map((size) => (
              <MailAvatar key={size} size={size} displayName="Ada Byrne" />
            ))}
          </div>
        </Specimen>
        <Specimen label="dates">
          <div style={row}>
            {[0, 1, 4, 400].map((daysAgo) => (
              <DateTimeDisplay
                key={daysAgo}
                timestamp={Date.now() - daysAgo * 86_400_000}
                timeZoneId="Europe/Berlin"
                utcOffsetMinutes={60}
              />
            ))}
          </div>
        </Specimen>
        <Specimen label="check boxes">
          <div style={row}>
            <CorVaneCheckbox>Off</CorVaneCheckbox>
            <CorVaneCheckbox defaultChecked>On</CorVaneCheckbox>
            <CorVaneCheckbox indeterminate>Some</CorVaneCheckbox>
            <CorVaneCheckbox defaultChecked disabled>
              Disabled
            </CorVaneCheckbox>
          </div>
        </Specimen>
        <Specimen label="a phone number">
          <PhonePrivacyViewer phone="+4930123456" />
        </Specimen>
        <Specimen label="a context menu">
          <CorVaneButton onContextMenu={(event) => openContextMenu(event, { items })}>
            Right-click here
          </CorVaneButton>
          <ContextMenuHost />
        </Specimen>
      </Specimens>
      <Specimens title="Around lists">
        <Specimen label="loading">
          <div style={{ width: 280 }}>
            <ListLoading rows={4} />
            <ListReachEndLoading />
          </div>
        </Specimen>
        <Specimen label="failed">
          <ErrorResult
            errorCode="REQUEST_TIMEOUT"
            errorMessage="The folder could not be loaded"
            traceId="b1946ac92492d2347c6235b4d2611184"
            reload={() => undefined}
          />
        </Specimen>
        <Specimen label="banners">
          <div style={{ display: 'grid', gap: 8, width: 360 }}>
            <Banner message="This mail was sent on behalf of Ada Byrne." />
            <Banner type="success" message="The import has finished." />
            <Banner
              type="warning"
              message="The folders could not be refreshed."
              action={<CorVaneButton size="small">Retry</CorVaneButton>}
            />
            <Banner type="error" message="The signature of this mail is not valid." />
          </div>
        </Specimen>
        <Specimen label="the navigation's main action">
          <div style={{ display: 'grid', gap: 8, width: 200 }}>
            <NavigationPrimaryButton icon={<EditIcon size={16} />}>
              New mail
            </NavigationPrimaryButton>
            <NavigationPrimaryButton icon={<EditIcon size={16} />} aria-label="New mail" />
          </div>
        </Specimen>
      </Specimens>
    </>
  );
}
