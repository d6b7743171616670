/*
 * Checks the rules of the partner form without a page or a service. Forms are filled in, changed
 * through the choose functions and then validated or built into the body to send. The base form is
 * valid, so each case shows just the effect of the values it overrides.
 */
import { expect, test } from 'vitest'
import {
  buildPartnerApplication,
  chooseApplicantType,
  chooseRegistered,
  emptyForm,
  validatePartnerApplication,
  type ApplicationForm,
} from './application'

const fill = (values: Partial<ApplicationForm> = {}): ApplicationForm => ({
  ...emptyForm(),
  applicant_type: 'other',
  intent: 'other',
  registered: 'no',
  name: ' Ann ',
  phone: '13800138000',
  contact_platform: 'qq',
  contact_value: '12345',
  email: 'a@b.c',
  source_channel: 'x',
  agreed_terms: true,
  ...values,
})

/**
 * Names the fields whose rule returns a text key, in the order in which the rules are declared.
 */
const wrongIn = (form: ApplicationForm) =>
  Object.entries(validatePartnerApplication(form)).flatMap(([name, rule]) => (rule() ? [name] : []))

// The phone cases mark the limits: 6 to 20 characters after an optional plus, the first a digit.
// So "123456" passes, while "12345" and "(123456" fail.
test.each<[Partial<ApplicationForm>, string[]]>([
  [{}, []],
  [{ applicant_type: 'personal' }, []],
  [{ applicant_type: 'team' }, ['resources', 'reach', 'cooperation']],
  [{ registered: 'yes', user_uid: ' ' }, ['uid']],
  [{ name: ' ', contact_value: '', agreed_terms: false }, ['name', 'contact', 'terms']],
  [{ phone: '123456' }, []],
  [{ phone: ' +86 (138) 0013-8000 ' }, []],
  [{ phone: '(123456' }, ['phone']],
  [{ phone: '12345' }, ['phone']],
  [{ phone: '+12345678901234567890' }, []],
  [{ phone: '123456789012345678901' }, ['phone']],
  [{ email: 'a@b' }, ['email']],
  [{ email: 'a b@c.d' }, ['email']],
  [{ email: 'a@b@c.d' }, ['email']],
])('an application with %j is wrong in %j', (values, names) => expect(wrongIn(fill(values))).toEqual(names))

// Undefined means that the body lacks the field, while [] means that it is sent empty. Choosing
// "kol" again keeps the answers; choosing "team" clears them.
test.each([
  ['kol', ['x'], ['content'], undefined],
  ['team', [], [], undefined],
  ['personal', undefined, undefined, []],
  ['other', undefined, undefined, undefined],
])('a blogger who turns out to be %s sends what he was asked as such', (type, ...answers) => {
  const form = fill({ applicant_type: 'kol', promo_resources: ['x'], cooperation_types: ['content'] })
  chooseApplicantType(form, type)
  const body = buildPartnerApplication(form)
  expect([body.promo_resources, body.cooperation_types, body.personal_interests]).toEqual(answers)
})

test('who has no account after all sends none', () => {
  const form = fill()
  chooseRegistered(form, 'yes')
  form.user_uid = ' 10001 '
  expect(buildPartnerApplication(form)).toMatchObject({ registered: true, user_uid: '10001', name: 'Ann' })
  chooseRegistered(form, 'no')
  expect(buildPartnerApplication(form)).toMatchObject({ registered: false, user_uid: '' })
})
