/*
 * Builds the HTML body of an action mail from a header that holds JSON in base64. The `type` in
 * the JSON picks a renderer, which returns lines, and each line becomes a paragraph. Renderers
 * reach the parameters only through a function that encodes them for HTML, so they can put the
 * values straight into text and attributes.
 */
import { encode } from 'html-entities';
import type { ParseKeys, TFunction } from 'i18next';

const specialParamHeader = 'x-tervix-special-mail-param';

type Renderer = (parameter: (name: string) => string, t: TFunction) => string[];

/**
 * Inserts `label` and `attributes` as they stand, so callers must pass parameter values that are
 * already encoded.
 */
const link = (id: string, label: string, attributes = '') =>
  `<a id="${id}" href="#"${attributes}>${label}</a>`;

const share =
  (textKey: ParseKeys, linkId: string, idParameter: string): Renderer =>
  (parameter, t) => {
    const owner = parameter('owner');
    const attributes = ` _owner="${owner}" _id="${parameter(idParameter)}"`;
    const accept = link(linkId, t('calendar.share.mail.accept'), attributes);
    return [
      t('settings.detail.security.notice.filter.text1'),
      `${t(textKey, { ownerEmail: owner })} ${accept}`,
    ];
  };

const mailAudit: Renderer = (parameter, t) => [
  t('settings.detail.security.notice.filter.text1'),
  t('mail.audit.notice.body', { sender: parameter('sender'), subject: parameter('subject') }),
  link('bodyGoMailAudit', t('mail.audit.notice.link'), ` _id="${parameter('itemId')}"`),
];

const updateBoundPhone: Renderer = (parameter, t) => {
  // The parameter is in seconds and `Date` takes milliseconds. The fields read below are in the
  // time zone of this process, and months count from 0, hence the `+ 1`.
  const at = new Date(Number(parameter('$Time$')) * 1000);
  const day = [at.getFullYear(), at.getMonth() + 1, at.getDate()].join('-');
  const time = `${day} ${at.getHours()}:${at.getMinutes()}`;
  const [email, phone] = [parameter('$Email$'), parameter('$PhoneNumber$')];
  return [
    t('setting.unbindPhone.mailBody.1'),
    t('setting.unbindPhone.mailBody.2', { email, phone, time }),
    t('setting.unbindPhone.mailBody.3.beforeLink') +
      link('bodyGoAccountSecurity', t('setting.unbindPhone.mailBody.3.link')) +
      t('setting.unbindPhone.mailBody.3.afterLink'),
  ];
};

/**
 * The key type is unknown because `type` comes from parsed JSON and may be any value. One that
 * isn't listed finds no renderer, and the result is undefined.
 */
const renderers = new Map<unknown, Renderer>([
  [
    'type_contact_group_share',
    share('contact.share.mail.body', 'bodyGoAddContactGroup', 'GroupId'),
  ],
  ['type_calendar_share', share('calendar.share.mail.body', 'bodyGoAddCalFolder', 'folderId')],
  ['NotfiyApproverMail', mailAudit],
  ['type_cellphone_binding', updateBoundPhone],
]);

/** Renders the body of one of the service's action mails in the user's language. */
export function resolveCorvaneSpecialParams(
  extendHeaders: Readonly<Record<string, unknown>> | undefined,
  t: TFunction,
): string | undefined {
  const header = extendHeaders?.[specialParamHeader];
  if (typeof header !== 'string') return undefined;
  try {
    // Node's base64 decoder skips invalid characters instead of throwing, so a damaged header
    // typically fails in `JSON.parse`, and the catch turns that into undefined.
    const parameters: Record<string, unknown> = JSON.parse(
      Buffer.from(header, 'base64').toString(),
    );
    // A missing or null parameter becomes an empty string, and a number becomes text before it is
    // encoded.
    const escaped = (name: string) => encode(String(parameters[name] ?? ''));
    const lines = renderers.get(parameters.type)?.(escaped, t);
    return lines?.map((line) => `<p>${line}</p>`).join('');
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    console.error(`[Mail] resolveCorvaneSpecialParams, param: [${header}] error: ${message}`);
    return undefined;
  }
}
