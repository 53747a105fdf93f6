/*
 * Defines two surveys as plain data, with their visible texts passed through `say`, so the caller
 * decides the wording that comes out. A question's `name` selects its control in the survey UI:
 * `rating` and `nps` become number scales, `tags` becomes a list of toggles. Answers are keyed by
 * question `id`, and the rule on `wishes` refers to `recommendation` by that id and lists the
 * scores 0 to 6, so renaming one means changing the other.
 */
import type { Say } from '../texts/say.ts';

/**
 * Both form schemas spread these three texts in, and the UI reads them from the top level of
 * `formSchema`. It is a function because the texts depend on `say`, which is known only when the
 * surveys are created.
 */
const createButtons = (say: Say) => ({
  submitText: say('Send'),
  refuseText: say('Not this month'),
  closeText: say('Close'),
});

/** The surveys of the project "webmail". The client opens both of them itself. */
export const createSampleSurveys = (say: Say) => [
  {
    id: 'mail-translation-feedback',
    status: 'open',
    formSchema: {
      ...createButtons(say),
      title: say('What was wrong with the translation?'),
      thanks: say('Thank you. This helps us to improve translations.'),
      questions: [
        {
          id: 'problems',
          name: 'tags',
          title: say('Choose all that apply.'),
          tags: [
            say('Wrong meaning'),
            say('Hard to read'),
            say('Names or terms'),
            say('Something is missing'),
            say('Broken layout'),
          ],
          required: true,
        },
        {
          id: 'usefulness',
          name: 'rating',
          title: say('Could you still work with it?'),
          lowest: say('Not at all'),
          highest: say('Without problems'),
        },
      ],
      triggerSetting: { triggerWay: '2', visibleTiming: '1', submitVisibleCycle: '30' },
    },
  },
  {
    id: 'mail-ai-writing-nps',
    status: 'open',
    formSchema: {
      ...createButtons(say),
      title: say('Writing with the assistant'),
      thanks: say('Thank you for your answer.'),
      questions: [
        {
          id: 'recommendation',
          name: 'nps',
          title: say('How likely are you to recommend it to a colleague?'),
          lowest: say('Not likely'),
          highest: say('Very likely'),
          required: true,
        },
        {
          id: 'wishes',
          name: 'tags',
          title: say('What should get better?'),
          tags: [say('Tone'), say('Length'), say('Facts'), say('Speed')],
          logicRules: [
            {
              relyId: 'recommendation',
              associateType: 'includes',
              options: [0, 1, 2, 3, 4, 5, 6],
            },
          ],
        },
      ],
      triggerSetting: {
        triggerWay: '2',
        visibleTiming: '1',
        submitVisibleCycle: '90',
        showTimes: 2,
        showCycle: 30,
      },
    },
  },
];
