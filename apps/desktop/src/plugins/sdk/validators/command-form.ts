/** What a command asks its user before it runs, and what they answer. */
import type { PluginCommandForm, PluginCommandFormField } from '../../../../protocol/plugins';
import {
  asNumber,
  asRecord,
  asText,
  check,
  given,
  ifGiven,
  isLabel,
  isRecord,
  readLabel,
  readLine,
  readList,
  readNumber,
  unlikeEarlier,
} from '../reading';

type Field = PluginCommandFormField;
type Given = Record<string, unknown>;

/**
 * Holds for a list's default as well as for an answer, so a default that the form check let
 * through can't fail on its count later.
 */
const mostListEntries = 32;
/**
 * Two digits each on a 24-hour clock: 00:00 and 23:59 pass, 9:30 and 24:00 fail.
 */
const isTime = (value: unknown) => typeof value === 'string' && /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(value);
const isDate = (value: unknown) => typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value);
/**
 * An empty text is not absent: it counts as an answer and keeps the default from stepping in.
 */
const isAbsent = (value: unknown) => value === undefined || value === null;

interface FieldType {
  /** What a form may say of such a field beside its name. */
  judge(field: Given): Partial<Field>;
  /** What its handler gets. `complain` fails with the field's name before the words. */
  answer(value: unknown, field: Field, complain: (ok: unknown, words: string) => void): unknown;
}

// What a form asks

const invalidDefault = 'Invalid plugin command form default.';

/**
 * A default that is left out stays out. One that is given must satisfy `fits` and is handed back
 * unchanged.
 */
const presetThat = (fits: (preset: unknown) => boolean) => (field: Given) =>
  ifGiven(field.default, preset => {
    check(fits(preset), invalidDefault);
    return preset;
  });

const readMaxLength = ({ maxLength }: Given) =>
  ifGiven(maxLength, value => {
    const message = 'Invalid plugin command form maxLength.';
    // The range alone would let 1.5 through, so whole numbers are checked separately, under the
    // same message.
    const length = readNumber(value, message, 1, 1000);
    check(Number.isInteger(length), message);
    return length;
  });

function readOptions({ options }: Given): { value: string; label: string }[] {
  const invalid = 'Invalid plugin command form option.';
  // Made once for the whole list, since it remembers the values that came before. Made anew per
  // option it would have nothing to compare with, and two options with the value `a` would both
  // pass. Labels may repeat.
  const once = unlikeEarlier(invalid);
  return readList(options, 1, 24, 'Invalid plugin command form options.').map(option => {
    const { value, label } = asRecord(option);
    return { value: once(readLine(value, 120, invalid)), label: readLabel(label, 80, invalid) };
  });
}

/**
 * The set is built once and the returned test reuses it for each value. A field without options
 * gets an empty set, so no value fits.
 */
const isOptionOf = ({ options = [] }: Pick<Field, 'options'>) => {
  const values = new Set<unknown>(options.map(({ value }) => value));
  return (value: unknown) => values.has(value);
};

// What people answer

/** One line, which may have to be there. */
function readAnswer(
  value: unknown,
  field: Field,
  complain: (ok: unknown, words: string) => void,
  clean = (text: string) => text.trim(),
): string {
  // The default stands in for an absent answer, and an empty text for an absent default. An answer
  // of '' is kept as it is, so emptying a required field fails even if the field has a default.
  const text = clean(asText((isAbsent(value) ? field.default : value) ?? ''));
  complain(text || !field.required, 'is required.');
  return text;
}

/**
 * Whatever is not an array gives way to the default, or to an empty list. An empty array is an
 * answer of its own and stays empty. `required` plays no part here.
 */
const readAnswers = (value: unknown, field: Field): string[] =>
  Array.isArray(value) ? value.map(asText) : ((field.default ?? []) as string[]);

// Both, by the field's type

const textField: FieldType = {
  // `isString` is set further down, which works because this body runs when a form is judged,
  // after the module has loaded.
  judge: field => ({ default: presetThat(isString)(field), maxLength: readMaxLength(field) }),
  answer(value, field, complain) {
    const text = readAnswer(value, field, complain);
    // Measured after trimming, so spaces around the text don't count towards `maxLength`.
    complain(text.length <= (field.maxLength ?? Number.POSITIVE_INFINITY), 'is too long.');
    return text;
  },
};

const textThat = (fits: (value: unknown) => boolean, words: string): FieldType => ({
  judge: field => ({ default: presetThat(fits)(field) }),
  answer(value, field, complain) {
    const text = readAnswer(value, field, complain);
    // An optional field may be left empty. Without the first half, '' would be held against the
    // pattern and refused.
    complain(!text || fits(text), words);
    return text;
  },
});

const isString = (value: unknown) => typeof value === 'string';

/**
 * `judge` runs when the form is read and `answer` when its values come in, so `answer` can rely on
 * options and limits that `judge` has already checked.
 */
const fieldTypes: Record<Field['type'], FieldType> = {
  text: textField,
  textarea: textField,
  number: {
    judge({ default: preset, min, max }) {
      // The default is not held against the limits here: 99 with a max of 10 passes. It is
      // measured in `answer`, when it stands in for an absent value, and then fails as too large.
      const limits = {
        default: ifGiven(preset, value => readNumber(value, invalidDefault)),
        min: ifGiven(min, value => readNumber(value, 'Invalid plugin command form min.')),
        max: ifGiven(max, value => readNumber(value, 'Invalid plugin command form max.')),
      };
      // A missing bound is open, so a min of 5 alone compares 5 with Infinity and passes. Equal
      // bounds pass too.
      check((limits.min ?? -Infinity) <= (limits.max ?? Infinity), 'Invalid plugin command form range.');
      return limits;
    },
    answer(value, { default: preset = 0, min = -Infinity, max = Infinity }, complain) {
      // Without a value or a default the answer is 0, which still has to lie within the limits:
      // with a min of 1 it is too small.
      const number = asNumber(isAbsent(value) ? preset : value);
      complain(Number.isFinite(number), 'must be a number.');
      complain(number >= min, 'is too small.');
      complain(number <= max, 'is too large.');
      return number;
    },
  },
  boolean: {
    // In `answer`, `undefined` alone brings in the default. A null becomes false even where the
    // default is true, and the text 'true' counts as true.
    judge: field => ({ default: presetThat(preset => typeof preset === 'boolean')(field) }),
    answer: (value, field) =>
      value === undefined ? field.default === true : value === true || value === 'true',
  },
  select: {
    judge(field) {
      const options = readOptions(field);
      return { options, default: presetThat(isOptionOf({ options }))(field) };
    },
    answer(value, field, complain) {
      // The text is not trimmed, so it is compared with the option values exactly as it was sent.
      const chosen = readAnswer(value, field, complain, text => text);
      // An empty choice has passed `readAnswer` only if the field is optional, so it needn't be
      // among the options.
      complain(!chosen || isOptionOf(field)(chosen), 'has an invalid value.');
      return chosen;
    },
  },
  multiSelect: {
    judge(field) {
      const options = readOptions(field);
      const isOption = isOptionOf({ options });
      const fits = (preset: unknown) => Array.isArray(preset) && preset.every(isOption);
      return { options, default: presetThat(fits)(field) };
    },
    answer(value, field, complain) {
      const chosen = readAnswers(value, field);
      complain(chosen.every(isOptionOf(field)), 'has an invalid value.');
      return chosen;
    },
  },
  time: textThat(isTime, 'must be HH:mm.'),
  date: textThat(isDate, 'must be YYYY-MM-DD.'),
  list: {
    judge(field) {
      // The default's entries have a limit of 200 characters of their own, apart from the field's
      // `maxLength`, which is applied to answers.
      const fits = (preset: unknown) =>
        Array.isArray(preset) &&
        preset.length <= mostListEntries &&
        preset.every(entry => typeof entry === 'string' && entry.length <= 200);
      return { default: presetThat(fits)(field), maxLength: readMaxLength(field) };
    },
    answer(value, field, complain) {
      // Where people have one line for them all, it arrives as a text.
      const lines = typeof value === 'string' ? value.split('\n') : value;
      // Blank entries go before anything is counted or measured: [' a ', '', 'b'] becomes ['a',
      // 'b'], and empty lines don't use up the 32 places.
      const entries = readAnswers(lines, field)
        .map(entry => entry.trim())
        .filter(Boolean);
      const { maxLength = Number.POSITIVE_INFINITY } = field;
      complain(entries.length <= mostListEntries, 'has too many entries.');
      complain(
        entries.every(entry => entry.length <= maxLength),
        'entries are too long.',
      );
      return entries;
    },
  },
};

/**
 * One letter and up to 63 further characters, which agrees with the limit of 64 given to
 * `readLine` below.
 */
const fieldIdPattern = /^[A-Za-z][\w-]{0,63}$/;

export function validateCommandForm(form: unknown): PluginCommandForm {
  const { fields, submitLabel } = asRecord(form);
  const invalidId = 'Invalid plugin command form field id.';
  const once = unlikeEarlier(invalidId);
  return given({
    fields: readList(fields, 1, 8, 'Invalid plugin command form.').map(entry => {
      check(isRecord(entry) && fieldIdPattern.test(readLine(entry.id, 64, invalidId)), invalidId);
      const id = once(entry.id as string);
      const type = asText(entry.type) as Field['type'];
      // Has to come before the lookup below. `hasOwn` also refuses inherited names such as
      // 'constructor', which a plain index would find.
      check(Object.hasOwn(fieldTypes, type), 'Invalid plugin command form field type.');
      // Members that are undefined are left out of the result, so a field without a default
      // carries no `default` key.
      return given({
        id,
        type,
        label: readLabel(entry.label, 80, 'Invalid plugin command form label.'),
        required: entry.required === true ? entry.required : undefined,
        ...fieldTypes[type].judge(entry),
      });
    }),
    // A form can do without one.
    submitLabel: isLabel(submitLabel, 40) ? submitLabel : undefined,
  });
}

/** One value for each field, by its id. */
export function validateCommandFormValues({ fields }: PluginCommandForm, values: unknown): Given {
  // `Object.entries` takes own members alone, so a field with the id 'constructor' and no answer
  // yields undefined and not the inherited function.
  const answers = new Map(Object.entries(asRecord(values)));
  // Goes by the form's fields, not by the values, so a value whose id the form doesn't know is
  // dropped without an error.
  return Object.fromEntries(
    fields.map(field => {
      const complain = (ok: unknown, words: string) => check(ok, `${field.label} ${words}`);
      // The type is looked up unchecked, so the form must have come through `validateCommandForm`
      // before.
      return [field.id, fieldTypes[field.type].answer(answers.get(field.id), field, complain)];
    }),
  );
}
