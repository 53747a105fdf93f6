/*
 * Proves who the user is and guards changes to the security questions, the mobile and the login
 * password. Questions, a texted code, the login password or a separate verification run can each
 * serve as proof, which is recorded for later requests with passCheck; the guarded changes then
 * ask for it through requireCheck or requirePassedCheck. Pending codes and runs live in the
 * challenges, lasting facts in the security record. Some changes carry their proof in the same
 * request instead, such as a password change that includes the old password.
 */
import { randomUUID } from 'node:crypto';
import { SecurityOperationTypes } from 'corvane-interface';
import { z } from 'zod';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { findOriginal } from '../../sample/translateTexts.ts';
import { logActivities } from '../../settings/activityLog.ts';
import {
  challenges,
  hashAnswers,
  hashNewPassword,
  isCheckRequired,
  passCheck,
  redeemImageCode,
  redeemTextedCode,
  requireCheck,
  requirePassedCheck,
  requirePassword,
  security,
  setPasswordHash,
  textCode,
} from '../../settings/security.ts';
import { type Handlers, handler } from '../Handler.ts';
import { writeHandler } from './writeHandler.ts';

const write = writeHandler('SECURITY_CHANGED');
const { BindMobile, UnbindMobile, UpdateMobile, UpdateQuestions } = SecurityOperationTypes;

export const securityQuestions = [
  'What was the name of your first school?',
  'In which town did your parents meet?',
  'What was the name of your first pet?',
  'What was the make of your first car?',
  'Which street did you grow up in?',
  'What was your first job?',
] as const;

/**
 * Goes through findOriginal before matching, so what gets stored is the exact wording from the
 * list above; anything else is refused.
 */
const question = z.string().transform(findOriginal).pipe(z.enum(securityQuestions));
/**
 * Answers cannot prove identity for setting or replacing the mobile, nor for changing the
 * questions themselves, so knowing the answers is not enough to take over the other proofs.
 */
const closedToQuestions = new Set<string>([BindMobile, UpdateMobile, UpdateQuestions]);

const filled = z.string().min(1);
const operateType = z.enum(SecurityOperationTypes);
const answers = { answerone: filled, answertwo: filled };
const imageCode = { checkCode: filled, checkCodeKey: filled };

/** Identity checks, and the security mobile, questions and password that they rest on. */
export const identityHandlers: Handlers = {
  SettingsGetAccountSecurityInfo: handler({}, (_, { mailbox }) => {
    // Only the wording of the questions is returned; the hash of the answers stays on the server.
    // Both questions are undefined when none are set.
    const { questions, clientPasswordStatus, passwordUpdateTime } = security.read(mailbox);
    return {
      question1: questions?.question1,
      question2: questions?.question2,
      clientPasswordStatus,
      passwordUpdateTime,
    };
  }),

  SettingsGetSecurityQuestions: handler({}, () => ({ questions: [...securityQuestions] })),

  SettingsSetAccountSecurityQuestions: write(
    'Change the security questions',
    { questionone: question, questiontwo: question, ...answers },
    ({ questionone: question1, questiontwo: question2, answerone, answertwo }, { mailbox }) => {
      requireCheck(mailbox, UpdateQuestions);
      // Both texts have been mapped to their original wording by now, so the same question sent in
      // two different wordings still counts as equal.
      if (question1 === question2)
        throw new ServiceRefusal('questions.same', 'Choose two different questions.');
      // Both answers go into a single hash, so they can only be set and verified as a pair.
      security.patch(mailbox, {
        questions: {
          question1,
          question2,
          answersHash: hashAnswers(mailbox, answerone, answertwo),
        },
      });
    },
  ),

  SettingsClearSecurityQuestions: write('Remove the security questions', {}, (_, { mailbox }) => {
    requireCheck(mailbox, UpdateQuestions);
    // With no questions stored there is no hash to match, so verifying by questions fails until
    // new ones are set.
    security.patch(mailbox, { questions: undefined });
  }),

  SettingsGetVerificationCodeInfo: handler({}, (_, { mailbox }) => {
    // An existing key is reused, so asking again does not change the address of the image; the
    // image record itself is written afresh with nothing but the key.
    const key = challenges.read(mailbox).image?.key ?? randomUUID();
    challenges.patch(mailbox, { image: { key } });
    return {
      checkCodeKey: key,
      imagePath: `/security/verificationImage?${new URLSearchParams({ owner: mailbox.account.email, key })}`,
    };
  }),

  SettingsValidateIdentifyByQuestions: write(
    'Verify by security questions',
    { ...answers, ...imageCode, operateType },
    (given, { mailbox }) => {
      if (closedToQuestions.has(given.operateType))
        throw new ServiceRefusal('questions.notAccepted', 'Please use your security mobile.');
      // The image code is redeemed before the answers are compared, so every guess at the answers
      // has to get past an image code first.
      redeemImageCode(mailbox, given);
      if (
        security.read(mailbox).questions?.answersHash !==
        hashAnswers(mailbox, given.answerone, given.answertwo)
      ) {
        throw new ServiceRefusal('questions.wrong', 'The answers are not correct.');
      }
      // Unbinding takes effect right here. For other operations only the passed check is recorded,
      // for that one operation, and the change itself comes in a later request.
      if (given.operateType === UnbindMobile) security.patch(mailbox, { mobile: undefined });
      else passCheck(mailbox, [given.operateType]);
    },
  ),

  SettingsGetSecurityMobile: handler({}, (_, { mailbox }) => ({
    securityMobile: security
      .read(mailbox)
      .mobile?.replace(/^00(\d{2})\d+(\d{3})$/, '+$1 •••• •••$2'),
  })),

  SettingsCheckMobileValidationRequired: handler(
    { operateType },
    ({ operateType }, { mailbox }) => ({
      required: isCheckRequired(mailbox, operateType),
    }),
  ),

  SettingsSendDynamicCode: handler(
    { operateType, mobile: z.string().optional() },
    ({ operateType, mobile }, { mailbox }) => {
      // Binding texts the number in the request, because that is the one to be proved. Every other
      // operation texts the stored number and ignores what the client sent, so a code for
      // replacing the mobile goes to the old one.
      const number = operateType === BindMobile ? mobile?.trim() : security.read(mailbox).mobile;
      // Numbers carry the 00 prefix followed by 7 to 15 digits. The masking in
      // SettingsGetSecurityMobile counts on that prefix: 0049123456789 is shown as +49 ••••
      // •••789.
      if (!number || !/^00\d{7,15}$/.test(number))
        throw new ServiceRefusal('mobile.invalid', 'This is not a valid mobile number.');
      textCode(mailbox, number, operateType);
      return {};
    },
  ),

  SettingsValidateDynamicCode: write(
    'Verify by text message',
    { operateType, code: filled },
    ({ operateType, code }, { mailbox }) => {
      // Operation and stored number are the same pair that the code was sent with. The check is
      // recorded only once redeeming has succeeded.
      redeemTextedCode(mailbox, {
        code,
        operation: operateType,
        mobile: security.read(mailbox).mobile,
      });
      passCheck(mailbox, [operateType]);
    },
  ),

  SettingsBindSecurityMobile: write(
    'Set the security mobile',
    { mobile: filled, code: filled },
    ({ mobile, code }, { mailbox }) => {
      // Replacing a mobile needs a check for UpdateMobile, while a first mobile needs one for
      // BindMobile, which SettingsValidateLoginPassword can supply.
      requirePassedCheck(mailbox, security.read(mailbox).mobile ? UpdateMobile : BindMobile);
      // The code belongs to BindMobile even when a mobile is being replaced, since that is the
      // operation under which codes are texted to a new number. The number is saved only after
      // this proof that it can be reached.
      redeemTextedCode(mailbox, { code, mobile, operation: BindMobile });
      security.patch(mailbox, { mobile });
    },
  ),

  SettingsUnbindSecurityMobile: write(
    'Remove the security mobile',
    { code: z.string().optional() },
    ({ code }, { mailbox }) => {
      // A texted code is proof enough by itself; without one, a check passed earlier must cover
      // the operation.
      if (code)
        redeemTextedCode(mailbox, {
          code,
          operation: UnbindMobile,
          mobile: security.read(mailbox).mobile,
        });
      else requireCheck(mailbox, UnbindMobile);
      security.patch(mailbox, { mobile: undefined });
    },
  ),

  SettingsSensitiveOperation: handler(
    { action: z.enum(['auth', 'updatePassword']) },
    ({ action }, { mailbox, origin }) => {
      const authKey = randomUUID();
      // Only one run is kept per mailbox, so starting another makes the previous key useless.
      challenges.patch(mailbox, { multiFactor: { authKey, action } });
      return {
        authKey,
        entranceURL: `${origin}/security/verify?${new URLSearchParams({ owner: mailbox.account.email, run: authKey })}`,
      };
    },
  ),

  SettingsSaveSecurityCheckResult: write(
    'Verify identity',
    { authKey: filled, temporaryAccessToken: filled },
    (proof, { mailbox }) => {
      const { multiFactor: run } = challenges.read(mailbox);
      // Without a run the first comparison already fails, so run.token is not read. A run that has
      // no token yet fails the second one, because the schema requires a non-empty token from the
      // client.
      if (run?.authKey !== proof.authKey || run.token !== proof.temporaryAccessToken) {
        throw new ServiceRefusal(
          'security.checkFailed',
          'The verification has expired. Please try again.',
        );
      }
      // Removed before the result is used, so the same key and token cannot be presented twice.
      challenges.patch(mailbox, { multiFactor: undefined });
      passCheck(mailbox);
      // A run that set no new password ends with the passed check. Otherwise the hash prepared
      // during the run becomes the login password, and the change is logged separately because
      // this handler's own summary speaks only of verifying identity.
      if (!run.newPasswordHash) return;
      setPasswordHash(mailbox, run.newPasswordHash);
      logActivities(mailbox, [
        { activity: 'SECURITY_CHANGED', summary: 'Change the login password' },
      ]);
    },
  ),

  SettingsValidateLoginPassword: write(
    'Verify by password',
    { password: filled },
    ({ password }, { mailbox }) => {
      requirePassword(mailbox, password);
      // The login password vouches for setting a first mobile and nothing else.
      passCheck(mailbox, [BindMobile]);
    },
  ),

  SettingsUpdatePasswordWithVerificationCode: write(
    'Change the login password',
    { origPassword: filled, password: filled, ...imageCode },
    (given, { mailbox }) => {
      // Image code first, then the old password: the new hash is stored only when both have been
      // accepted.
      redeemImageCode(mailbox, given);
      requirePassword(mailbox, given.origPassword);
      setPasswordHash(mailbox, hashNewPassword(mailbox, given.password));
    },
  ),

  SettingsGetCancelAccountUrl: handler({}, (_, { origin }) => ({ url: `${origin}/cancelAccount` })),
};
