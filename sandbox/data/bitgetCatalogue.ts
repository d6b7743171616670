/*
 * Supplies the fixed tables from which a form for a strategy instance takes its codes and labels:
 * limits, exits, sizing, position handling, reversal and moving protection. Each table is an array
 * of tuples, so an element's meaning depends on its position, and the array order is the order a
 * plain loop shows. A label is a pair, Chinese first and English second. The tables hold only
 * data: nothing here checks a value or links one table to another.
 */
import type { Text } from '../call.ts'

/** The settings of an instance that a form shows: key, label, unit, explanation, and whether only experts see it. */
export const INSTANCE_FIELDS: [key: string, label: Text, unit: string, about: Text, advanced: boolean][] = [
  [
    'leverage',
    ['杠杆', 'Leverage'],
    'x',
    ['留空使用策略登记的杠杆', 'Empty: as registered on the strategy'],
    false,
  ],
  [
    'max_notional_per_order',
    ['单笔最大名义价值', 'Most per order'],
    'USDT',
    ['留空表示不限制', 'Empty: no limit'],
    true,
  ],
  [
    'max_total_exposure',
    ['总持仓上限', 'Most in positions'],
    'USDT',
    ['留空表示不限制', 'Empty: no limit'],
    true,
  ],
  [
    'max_opening_orders',
    ['最大开仓笔数', 'Most openings'],
    '',
    ['达到后不再开新仓', 'No new positions beyond it'],
    true,
  ],
  [
    'daily_loss_limit_usdt',
    ['当日亏损上限', 'Daily loss limit'],
    'USDT',
    ['触及后当日不再开仓', 'No openings for the rest of the day'],
    true,
  ],
  [
    'daily_loss_limit_ratio',
    ['当日亏损比例上限', 'Daily loss ratio'],
    'ratio',
    ['以当日零点权益为基准', "Of the account's equity at midnight"],
    true,
  ],
  ['note', ['备注', 'Note'], '', ['仅自己可见', 'Only you see it'], true],
]

/**
 * Both ratios are measured on the margin, not on the price, so leverage counts. At 10x, a price
 * move of 2% is a gain or loss of 20% of the margin before fees.
 */
export const EXIT_FIELDS: [key: string, label: Text, about: Text][] = [
  ['take_profit_margin_ratio', ['止盈比例', 'Take profit'], ['按保证金收益率计算', 'Of the margin']],
  ['stop_loss_margin_ratio', ['止损比例', 'Stop loss'], ['按保证金亏损率计算', 'Of the margin']],
]

/**
 * The mode says how an order is sized, and the field names the setting that holds its number. The
 * number can't be carried from one mode to another: at 10x leverage, 100 USDT by cost is a
 * position of 1000 USDT, while 100 USDT by notional value ties up only 10 USDT of margin.
 */
export const SIZING_MODES: [mode: string, field: string, label: Text, unit: string][] = [
  ['quantity', 'fixed_qty', ['按币数量', 'By quantity'], 'base_coin'],
  ['margin', 'fixed_margin_usdt', ['按成本', 'By cost'], 'USDT'],
  ['notional', 'fixed_notional_usdt', ['按名义价值', 'By notional value'], 'USDT'],
  ['equity_percent', 'sizing_percent', ['按可用权益比例', 'By share of equity'], 'ratio'],
]

/**
 * The three hedge modes share the start of their label, so the part in brackets is what tells them
 * apart.
 */
export const POSITION_MODES: [mode: string, label: Text][] = [
  ['one_way', ['单向持仓', 'One-way']],
  ['lot_pooled', ['同向多笔', 'Several lots on one side']],
  ['hedge_independent', ['双向持仓（独立限额）', 'Hedge, a limit for each side']],
  ['hedge_limited', ['双向持仓（净敞口限额）', 'Hedge, with a net limit']],
  ['hedge_then_net', ['双向持仓（先减仓）', 'Hedge, reducing first']],
]

/**
 * The table holds only the choice. The length of a pause, the share or the number of reversals a
 * day that some labels speak of has no column here.
 */
export const REVERSE_MODES: [mode: string, label: Text][] = [
  ['none', ['不反手', 'No reverse']],
  ['immediate', ['立即反手', 'Reverse at once']],
  ['close_only', ['只平仓', 'Close only']],
  ['partial', ['部分反手', 'Reverse in part']],
  ['cooldown', ['冷却后反手', 'Reverse after a pause']],
  ['limited', ['限次反手', 'Reverse so many times a day']],
]

/**
 * These codes are a set apart from the reverse modes: doing nothing is 'ignore' here and 'none'
 * there, so the two can't be swapped.
 */
export const OPPOSITE_ACTIONS: [mode: string, label: Text][] = [
  ['ignore', ['忽略反向信号', 'Ignore opposite signals']],
  ['close_all', ['全部平仓', 'Close everything']],
  ['reduce_to_ratio', ['按比例平仓', 'Close a share']],
  ['close_and_reverse', ['平仓并反手', 'Close and reverse']],
  ['open_hedge', ['保留原仓并反向开仓', 'Keep it and open the other side']],
]

/** Protection that moves with the profit. The last one can't be chosen. */
export const DYNAMIC_RULES: [rule: string, label: Text, about: Text][] = [
  [
    'trailing_take_profit',
    ['移动止盈', 'Trailing take profit'],
    ['盈利回撤后止盈', 'Closes once profit is given back'],
  ],
  ['trailing_stop_margin', ['移动止损', 'Trailing stop'], ['止损随盈利上移', 'The stop follows the profit']],
  ['trailing_both', ['移动止盈止损', 'Trailing on both sides'], ['两侧同时跟随', 'Both follow the price']],
  ['step_trailing', ['阶梯保护', 'In steps'], ['盈利每上一级，保护上移', 'Rises with every step of profit']],
  ['parabolic_trailing', ['加速跟随', 'Accelerating'], ['越久跟得越紧', 'Follows closer with time']],
  [
    'break_even_stop',
    ['保本止损', 'Break-even stop'],
    ['盈利后止损移到保本价', 'The stop moves to break-even'],
  ],
  ['time_decay_protection', ['随时间收紧', 'Tightening'], ['止损随时间收紧', 'The stop tightens with time']],
  ['atr_trailing', ['波动率跟随', 'By volatility'], ['', '']],
]
