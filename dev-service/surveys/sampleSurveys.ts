/** The surveys of the project "webmail". The client opens both of them itself. */
export const sampleSurveys = [
  {
    id: 'mail-translation-feedback',
    status: 'open',
    formSchema: {
      title: 'What was wrong with the translation?',
      thanks: 'Thank you. This helps us to improve translations.',
      questions: [
        {
          id: 'problems',
          name: 'tags',
          title: 'Choose all that apply.',
          tags: [
            'Wrong meaning',
            'Hard to read',
            'Names or terms',
            'Something is missing',
            'Broken layout',
          ],
          required: true,
        },
        {
          id: 'usefulness',
          name: 'rating',
          title: 'Could you still work with it?',
          lowest: 'Not at all',
          highest: 'Without problems',
        },
      ],
      triggerSetting: { triggerWay: '2', visibleTiming: '1', submitVisibleCycle: '30' },
    },
  },
  {
    id: 'mail-ai-writing-nps',
    status: 'open',
    formSchema: {
      title: 'Writing with the assistant',
      thanks: 'Thank you for your answer.',
      questions: [
        {
          id: 'recommendation',
          name: 'nps',
          title: 'How likely are you to recommend it to a colleague?',
          lowest: 'Not likely',
          highest: 'Very likely',
          required: true,
        },
        {
          id: 'wishes',
          name: 'tags',
          title: 'What should get better?',
          tags: ['Tone', 'Length', 'Facts', 'Speed'],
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
