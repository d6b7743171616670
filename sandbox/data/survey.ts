/*
 * Holds the investor questionnaire and the three profiles that its answers can lead to, as plain
 * bilingual data without any scoring. Questions come in the order of their stages: four basic
 * ones, five on experience and strategy, six on risk. The order of the options carries meaning as
 * well, since it places an answer between careful and bold. The profiles run the same way, and
 * their levels are the same three words as the risk of an edition in strategies.ts, so a profile
 * can be matched with an edition.
 */
import type { Text } from '../call.ts'

/**
 * Listed in the order in which QUESTIONS goes through them. The const assertion keeps the three
 * literal values; without it this would be an array of strings and Stage would accept any string.
 */
export const STAGES = ['basic', 'experience_strategy', 'risk_assessment'] as const
/**
 * Derived from the list above, so the values and the type can't drift apart: a stage added there
 * is allowed here at once, and a question with an unknown stage doesn't compile.
 */
export type Stage = (typeof STAGES)[number]

/**
 * The type doesn't tie the optional fields to the kind of question, so each entry has to keep the
 * rule itself: 'single' and 'multiple' come with options, while 'number' has none and gives a unit
 * instead.
 */
export interface Question {
  stage: Stage
  title: Text
  /**
   * Nearly all questions are 'single'. The one 'multiple' question asks for the kinds of strategy,
   * so its answer is a set of options and not one place on the scale from careful to bold.
   */
  type: 'single' | 'multiple' | 'number'
  /** From the most careful answer to the boldest, or the other way round. */
  options?: Text[]
  /**
   * Set when the first option is the boldest, so that the scale has to be read from its other end.
   * Only the question about age needs it: 'Over 60' is at place 3 of 0 to 3 and counts as 3 − 3 =
   * 0, the most careful. Left out, the options run from careful to bold.
   */
  boldFirst?: boolean
  /**
   * What a typed number is measured in. It is a pair like all other texts, even where both
   * languages write it the same way.
   */
  unit?: Text
  /**
   * Only the amount at the very end sets this. Any question without it is one that needs an
   * answer.
   */
  optional?: boolean
}

/** A question's number is its place in this list. */
export const QUESTIONS: Question[] = [
  {
    stage: 'basic',
    title: ['您的年龄段是？', 'How old are you?'],
    type: 'single',
    options: [
      ['18-30 岁', '18 to 30'],
      ['31-45 岁', '31 to 45'],
      ['46-60 岁', '46 to 60'],
      ['60 岁以上', 'Over 60'],
    ],
    boldFirst: true,
  },
  {
    stage: 'basic',
    title: ['您目前的主要收入来源是？', 'What do you mainly live on?'],
    type: 'single',
    options: [
      ['无固定收入', 'No regular income'],
      ['退休金或家庭支持', 'A pension or my family'],
      ['工资', 'A salary'],
      ['经营或投资收入', 'A business or investments'],
    ],
  },
  {
    stage: 'basic',
    title: [
      '您打算投入的资金占个人可支配资产的比例是？',
      'What share of your free assets do you want to put in?',
    ],
    type: 'single',
    options: [
      ['10% 以内', 'Up to 10%'],
      ['10%-30%', '10% to 30%'],
      ['30%-50%', '30% to 50%'],
      ['50% 以上', 'More than 50%'],
    ],
  },
  {
    stage: 'basic',
    title: ['这笔资金您预计多久不会动用？', 'For how long will you not need this money?'],
    type: 'single',
    options: [
      ['1 个月以内', 'Less than a month'],
      ['1-6 个月', '1 to 6 months'],
      ['6-12 个月', '6 to 12 months'],
      ['1 年以上', 'More than a year'],
    ],
  },
  {
    stage: 'experience_strategy',
    title: ['您接触数字资产交易多久了？', 'How long have you traded digital assets?'],
    type: 'single',
    options: [
      ['从未交易过', 'Never'],
      ['不到 1 年', 'Less than a year'],
      ['1-3 年', '1 to 3 years'],
      ['3 年以上', 'More than 3 years'],
    ],
  },
  {
    stage: 'experience_strategy',
    title: ['您用过的最复杂的产品是？', 'What is the most advanced thing you have used?'],
    type: 'single',
    options: [
      ['都没有用过', 'None of these'],
      ['现货交易', 'Spot trading'],
      ['合约交易', 'Futures'],
      ['网格或量化策略', 'Grid or quantitative strategies'],
    ],
  },
  {
    stage: 'experience_strategy',
    title: ['您通常使用的杠杆倍数是？', 'How much leverage do you usually take?'],
    type: 'single',
    options: [
      ['不使用杠杆', 'None'],
      ['5 倍以内', 'Up to 5x'],
      ['5-20 倍', '5x to 20x'],
      ['20 倍以上', 'More than 20x'],
    ],
  },
  {
    stage: 'experience_strategy',
    title: ['您更希望策略以什么节奏交易？', 'How often should a strategy trade for you?'],
    type: 'single',
    options: [
      ['每周几次，持仓较久', 'A few times a week, with long holds'],
      ['每天一两次', 'Once or twice a day'],
      ['每天多次', 'Several times a day'],
      ['高频，抓住每个波动', 'All the time, on every move'],
    ],
  },
  {
    stage: 'experience_strategy',
    title: ['您感兴趣的策略类型？', 'What kinds of strategy interest you?'],
    type: 'multiple',
    options: [
      ['网格', 'Grid'],
      ['均值回归', 'Mean reversion'],
      ['趋势跟踪', 'Trend following'],
      ['突破与动量', 'Breakout and momentum'],
    ],
  },
  {
    stage: 'risk_assessment',
    title: ['一周内账户亏损多少时，您会睡不着？', 'Which loss in a week would keep you awake?'],
    type: 'single',
    options: [
      ['3%', '3%'],
      ['10%', '10%'],
      ['20%', '20%'],
      ['30% 以上我也能接受', 'I could bear 30% and more'],
    ],
  },
  {
    stage: 'risk_assessment',
    title: ['策略连续亏损 5 次，您会怎么做？', 'A strategy loses five times in a row. What do you do?'],
    type: 'single',
    options: [
      ['立即停止并撤出资金', 'Stop it at once and take the money out'],
      ['暂停，弄清原因再说', 'Pause it until I know why'],
      ['降低仓位继续运行', 'Let it run with smaller positions'],
      ['相信策略，保持不变', 'Trust it and change nothing'],
    ],
  },
  {
    stage: 'risk_assessment',
    title: ['下面哪种结果您更愿意接受？', 'Which of these would you rather have?'],
    type: 'single',
    options: [
      ['年收益 5%，几乎没有回撤', '5% a year with hardly a setback'],
      ['年收益 15%，回撤 8%', '15% a year with a drawdown of 8%'],
      ['年收益 40%，回撤 25%', '40% a year with a drawdown of 25%'],
      ['年收益可能翻倍，也可能腰斩', 'It may double, and it may halve'],
    ],
  },
  {
    stage: 'risk_assessment',
    title: ['您对强制平仓的了解程度是？', 'How well do you know what a liquidation is?'],
    type: 'single',
    options: [
      ['没听说过', 'I have not heard of it'],
      ['大概知道', 'Roughly'],
      ['清楚触发条件', 'I know when it happens'],
      ['会主动计算并预留保证金', 'I work it out and keep margin in reserve'],
    ],
  },
  {
    stage: 'risk_assessment',
    title: ['您投资的首要目标是？', 'What matters most to you?'],
    type: 'single',
    options: [
      ['保住本金', 'Keeping what I have'],
      ['稳定增值', 'Steady growth'],
      ['较高收益', 'High returns'],
      ['追求最大收益', 'The highest return there is'],
    ],
  },
  {
    stage: 'risk_assessment',
    title: ['您计划投入的金额大约是？', 'Roughly how much do you plan to put in?'],
    type: 'number',
    unit: ['USDT', 'USDT'],
    optional: true,
  },
]

/** What the answers say about a user, from careful to bold. */
export const PROFILES: { level: 'low' | 'medium' | 'high'; name: Text; about: Text }[] = [
  {
    level: 'low',
    name: ['稳健型', 'Steady'],
    about: [
      '您更看重本金安全，适合低杠杆、回撤较小的策略。建议从稳健版开始，单笔投入不超过账户的 5%。',
      'Safety comes first for you. Strategies with little leverage and small drawdowns fit best: begin with a steady edition and keep each trade below 5% of the account.',
    ],
  },
  {
    level: 'medium',
    name: ['平衡型', 'Balanced'],
    about: [
      '您愿意承受一定波动换取更好的收益。可以组合两到三个相关性较低的策略，并为每个策略设置止损。',
      'You accept some ups and downs for better returns. Combine two or three strategies that move differently, each with a stop-loss.',
    ],
  },
  {
    level: 'high',
    name: ['进取型', 'Bold'],
    about: [
      '您追求较高收益并能承受较大回撤。请控制总杠杆，避免多个高风险策略同时重仓。',
      'You go for high returns and can bear deep drawdowns. Watch your overall leverage, and do not load up on several risky strategies at once.',
    ],
  },
]
