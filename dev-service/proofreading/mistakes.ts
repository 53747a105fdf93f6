/**
 * What the proofreading service knows. A pattern matches exactly the text that is replaced; a
 * correction may use its groups.
 */
export interface Mistake {
  /**
   * The type is passed on to the issue unchanged. A pattern needs the g flag, since findIssues
   * hands it to matchAll, which throws without it. Words that are needed to recognise a mistake
   * but are to stay as they are belong in a lookbehind or lookahead. In a correction, $ and one
   * digit stand for a group. Corrections start in lower case unless the word itself needs a
   * capital, because findIssues adds one when the replaced text began with it.
   */
  type: 'GRAMMAR' | 'CLARITY';
  pattern: RegExp;
  correction: string;
}

/**
 * Takes a finished pattern, so that a rule can set its own flags and surroundings, whereas phrases
 * adds the word edges and ignores case. The weekdays depend on this: without the i flag, "monday"
 * is found while "Monday" is left alone.
 */
const grammar = (pattern: RegExp, correction: string): Mistake => ({
  type: 'GRAMMAR',
  pattern,
  correction,
});

/** Wrong words or phrases with their corrections. */
const phrases = (type: Mistake['type'], corrections: Record<string, string>): Mistake[] =>
  Object.entries(corrections).map(([wrong, correction]) => ({
    type,
    pattern: new RegExp(String.raw`(?<![\w’'-])${wrong}(?![\w’'-])`, 'gi'),
    correction,
  }));

/**
 * These nouns have to form their plural with a plain s, because the agreement rule corrects them
 * with "$1s": "two ship have" becomes "two ships have". A noun like "company" would need a rule of
 * its own. The string is placed inside a group of that pattern, so words are separated by a bar.
 * The noun must also pass afterNoun, which is why "a two week trip" stays as it is: "trip" is not
 * among the words allowed to follow.
 */
const countable =
  'ship|container|day|week|month|hour|invoice|report|email|document|file|question|customer|reason|option|supplier|problem|change|meeting';

/** What follows a noun that belongs to no other: "two email." but not "two email addresses". */
const afterNoun = String.raw`(?=[.,;:!?]|$| (?:is|are|was|were|has|have|will|can|in|on|at|for|from|to|of|and|or|with|about|that|which|who|ago|later|before|after|left|today|tomorrow|next)\b)`;

export const mistakes: Mistake[] = [
  // Doubled words
  grammar(/\b(?!(?:had|that|very|bye|no|so|ha)\b)([a-z]+) \1\b/gi, '$1'),

  // Articles
  grammar(
    /\ba(?= (?!(?:[Uu]ni|[Uu]nan|[Uu]s[aeu]|[Uu]biq|[Ee]u)|(?:one|once|is|in|it|if|as|at|or|on|of|and|are)\b)[aeiouAEIO][a-z]+)/g,
    'an',
  ),
  grammar(/\ba(?= (?:hour|honest|honou?r|heir))/g, 'an'),
  grammar(
    /\ban(?= (?!hour|honest|honou?r|heir)(?:[b-df-hj-np-tv-z][a-z]+|uni|use[rf]|euro))/g,
    'a',
  ),
  grammar(
    new RegExp(
      String.raw`(?<=\b(?:have|had|schedule|arrange|book) )(?=(?:meeting|question|problem|request|suggestion|call|table|room)${afterNoun})`,
      'gi',
    ),
    'a ',
  ),
  grammar(
    new RegExp(
      String.raw`(?<=\b(?:have|had|made) )(?=(?:appointment|idea|issue|offer|error)${afterNoun})`,
      'gi',
    ),
    'an ',
  ),

  // Agreement
  grammar(/(?<=\b(?:he|she|it) )don['’]t\b/gi, "doesn't"),
  grammar(
    /(?<=(?<!\b(?:can|could|did|does|let|make|may|might|must|should|will|would) )\b(?:he|she|it) )have\b/gi,
    'has',
  ),
  grammar(/(?<=\b(?:we|they|you) )was\b/gi, 'were'),
  grammar(/(?<=\bI )has\b/g, 'have'),
  grammar(/(?<=(?<!\bof )\b(?:people|these|those) )is\b/gi, 'are'),
  grammar(/(?<=\b(?:everyone|everybody|nobody|someone|each of us) )are\b/gi, 'is'),
  grammar(/(?<=\bthere )is(?= (?:many|several|two|three|four|five)\b)/gi, 'are'),
  grammar(
    new RegExp(
      String.raw`(?<=\b(?:two|three|four|five|six|ten|many|several|few|one of (?:the|my|our|your)) )(${countable})${afterNoun}`,
      'gi',
    ),
    '$1s',
  ),
  ...phrases('GRAMMAR', {
    informations: 'information',
    advices: 'advice',
    equipments: 'equipment',
    feedbacks: 'feedback',
    furnitures: 'furniture',
    'this (reports|documents|files|invoices|changes|questions) (are|were)': 'these $1 $2',
  }),

  // Verbs
  ...phrases('GRAMMAR', {
    '(could|should|would|must|might) of': '$1 have',
    "(did not|didn['’]t) went": '$1 go',
    "(did not|didn['’]t) (receiv|agre|arriv|chang)ed": '$1 $2e',
    "(did not|didn['’]t) (confirm|answer|check|finish|work|call)ed": '$1 $2',
    '(have|has) went': '$1 gone',
    '(have|has) wrote': '$1 written',
    'I am agree': 'I agree',
    '(look|looking) forward to (hear|see|meet|work)': '$1 forward to $2ing',
    'suggest (you|him|her|them) to': 'suggest that $1',
  }),

  // Prepositions
  ...phrases('GRAMMAR', {
    '(depend|depends) (?:of|from)': '$1 on',
    'interested (?:on|for)': 'interested in',
    '(discuss|discussed) about': '$1',
    'according with': 'according to',
    'responsible of': 'responsible for',
    'explain (me|us)': 'explain to $1',
    'since (two|three|four|five|several|many) (days|weeks|months|years)': 'for $1 $2',
    'between you and I': 'between you and me',
  }),

  // Confused words
  grammar(
    /(?<=\b(?:is|are|was|were|be|not|far|isn['’]?t) )to(?= (?:much|many|late|early|expensive)\b)/gi,
    'too',
  ),
  grammar(
    /(?<=\b(?:better|worse|more|less|earlier|later|faster|higher|lower|larger|smaller) )then(?= (?:planned|expected|before|usual|ever|last|in|any|\d))/gi,
    'than',
  ),
  ...phrases('GRAMMAR', {
    'your welcome': "you're welcome",
    'your (invited|going|able) to': "you're $1 to",
    "it['’]s own": 'its own',
    'its (a|an|the|not|been|too)': "it's $1",
    'their (is|are|was|were)': 'there $1',
    'to loose (the|our|a|your|my|any|it)': 'to lose $1',
    '(an|the|any|no) affect': '$1 effect',
    'weather or not': 'whether or not',
    "who['’]s (responsibility|turn|idea|job|fault)": 'whose $1',
    'less (people|customers|containers|ships|mails|errors|days|questions)': 'fewer $1',
    '(?:more|most) (better|easier|faster|cheaper|easiest)': '$1',
    alot: 'a lot',
    'I (would|can|could) advice': 'I $1 advise',
  }),

  // Apostrophes and capitals
  ...phrases('GRAMMAR', {
    '(do|does|did|is|are|was|were|have|has|could|should|would)nt': "$1n't",
    cant: "can't",
  }),
  ...['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'].map((day) =>
    grammar(new RegExp(String.raw`(?<![\w-])${day.toLowerCase()}(?=s?(?![\w-]))`, 'g'), day),
  ),

  // Wordy phrases
  ...phrases('CLARITY', {
    'in order to': 'to',
    'due to the fact that': 'because',
    'in spite of the fact that': 'although',
    'at this point in time': 'now',
    'at the present time': 'now',
    'in the event that': 'if',
    'in the near future': 'soon',
    'a large number of': 'many',
    'the majority of': 'most',
    'with regards? to': 'about',
    'prior to': 'before',
    'for the purpose of': 'for',
    '(?:is|are) able to': 'can',
    'make a decision': 'decide',
    'each and every': 'every',
    'end result': 'result',
    'absolutely essential': 'essential',
    'very unique': 'unique',
    'please do not hesitate to': 'please',
    'at your earliest convenience': 'soon',
    'utili[sz]e': 'use',
  }),
];
