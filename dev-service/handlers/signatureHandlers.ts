/*
 * Lists senders and manages two kinds of signature: personal ones, which can be saved, removed and
 * made the default, and business ones, whose details the user can fill in. State lives in the
 * record behind readSignatures and changeSignatures, where defaults maps each slot to a signature
 * id. Saving or removing a signature writes the list first and then adjusts the slots through
 * setDefault. Lookups go through findSignature, which refuses an unknown id.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { readSenders } from '../settings/senders.ts';
import { changeSignatures, readSignatures, signatureSlot } from '../settings/signatures.ts';
import { flag, type Handlers, handler, jsonText } from './Handler.ts';

const savedSignature = z.object({
  id: z.string().optional(),
  subject: z.string().trim().min(1).max(100),
  html: z.boolean(),
  content: z.string(),
});

/** Signatures and sender identities. */
export const signatureHandlers: Handlers = {
  SettingGeneralGetSenders: handler({}, (_, { accounts, mailbox }) =>
    readSenders(accounts, mailbox),
  ),

  SettingGeneralGetSignatureExtList: handler({}, (_, { mailbox }) => {
    const { personal, defaults } = readSignatures(mailbox);
    // Leaves the html flag out of the list and turns the stored slot ids into one boolean per slot
    // for each signature.
    const dataList = personal.map(({ html: _, ...signature }) => ({
      ...signature,
      disclaimerStatus: '0' as const,
      defaultTypeSet: {
        TagsignatureIdForNew: defaults.TagsignatureIdForNew === signature.id,
        TagsignatureIdForResponse: defaults.TagsignatureIdForResponse === signature.id,
      },
    }));
    return { dataList };
  }),

  SettingGeneralGetSignatureExt: handler({ signatureId: z.string() }, ({ signatureId }, call) => {
    const { html, content } = findSignature(call.mailbox, signatureId, 'webmail');
    return { data: { html, content } };
  }),

  SettingGeneralSaveSignatureExt: handler(
    { signature: jsonText(savedSignature), defaultTypesChecked: jsonText(z.array(signatureSlot)) },
    ({ signature, defaultTypesChecked }, { mailbox }) => {
      const { personal } = readSignatures(mailbox);
      // An id from the client must belong to an existing webmail signature, otherwise the save is
      // refused before anything is written. Only a signature without an id gets a new one.
      const id = signature.id ? findSignature(mailbox, signature.id, 'webmail').id : randomUUID();
      const saved = { ...signature, id, sourceType: 'webmail' } as const;
      // An edited signature is replaced where it stands, so the order of the list is kept; a new
      // one goes to the end.
      changeSignatures(mailbox, {
        personal: signature.id
          ? personal.map((each) => (each.id === id ? saved : each))
          : [...personal, saved],
      });
      // Goes through all slots, not just the checked ones, so that unchecking works. If the
      // signature was the default for TagsignatureIdForNew and only TagsignatureIdForResponse is
      // checked, the first slot is cleared and the second is set.
      for (const slot of signatureSlot.options) {
        setDefault(mailbox, slot, id, defaultTypesChecked.includes(slot));
      }
      return { signature: { id, subject: saved.subject } };
    },
  ),

  SettingGeneralRemoveSignature: handler({ signatureId: z.string() }, ({ signatureId }, call) => {
    const { mailbox } = call;
    const { id } = findSignature(mailbox, signatureId, 'webmail');
    const personal = readSignatures(mailbox).personal.filter((each) => each.id !== id);
    changeSignatures(mailbox, { personal });
    // Clears the slots that pointed at the removed signature, which would otherwise keep an id
    // that no longer exists.
    for (const slot of signatureSlot.options) setDefault(mailbox, slot, id, false);
    return {};
  }),

  SettingGeneralSetSignatureStatusExt: handler(
    {
      defaultType: signatureSlot,
      signatureId: z.string(),
      sourceType: z.string(),
      isDefault: flag,
    },
    ({ defaultType, signatureId, sourceType, isDefault }, { mailbox }) => {
      // The lookup uses the client's sourceType, so signatures from other sources can be defaults
      // too. It also runs when switching off, so a vanished signature is refused in both cases.
      setDefault(
        mailbox,
        defaultType,
        findSignature(mailbox, signatureId, sourceType).id,
        isDefault,
      );
      return {};
    },
  ),

  GetBusinessSignatureList: handler({}, (_, { mailbox }) => {
    const { business, businessInfo, businessOnly } = readSignatures(mailbox);
    const signatures = business.map((signature, index) => {
      // Only the first business signature can be the default, and only when business signatures
      // are compulsory; it then counts for new mail and responses alike.
      const isDefault = businessOnly && index === 0;
      return { ...signature, isNewDefault: isDefault, isResponseDefault: isDefault };
    });
    return { signatures, info: businessInfo, businessSignatureOnly: businessOnly };
  }),

  SaveBusinessSignatureInfo: handler(
    { info: jsonText(z.record(z.string(), z.string())) },
    ({ info }, { mailbox }) => {
      // Merges the details, so keys missing from the request keep their stored values.
      changeSignatures(mailbox, {
        businessInfo: { ...readSignatures(mailbox).businessInfo, ...info },
      });
      return {};
    },
  ),
};

/**
 * Id and source must both match. Handlers that pass 'webmail' therefore can't change or delete a
 * signature from another source.
 */
function findSignature(mailbox: Mailbox, id: string, sourceType: string) {
  const found = readSignatures(mailbox).personal.find(
    (signature) => signature.id === id && signature.sourceType === sourceType,
  );
  if (!found) throw new ServiceRefusal('signature.notFound', 'This signature no longer exists.');
  return found;
}

/**
 * Reads the defaults afresh on each call, so calls for several slots in a row build on each
 * other's changes.
 */
function setDefault(
  mailbox: Mailbox,
  slot: z.output<typeof signatureSlot>,
  id: string,
  isDefault: boolean,
): void {
  const { defaults } = readSignatures(mailbox);
  // Switching off applies only if this signature holds the slot; another signature's default stays
  // untouched.
  if (!isDefault && defaults[slot] !== id) return;
  const { [slot]: _, ...others } = defaults;
  changeSignatures(mailbox, { defaults: isDefault ? { ...others, [slot]: id } : others });
}
