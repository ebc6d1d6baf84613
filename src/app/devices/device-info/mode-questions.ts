import type { Messages } from '#ui';
import type { DeviceSettings } from '../../device-settings';

type ModeChange = Partial<Pick<DeviceSettings, 'autoorderconfirm' | 'autoorderconfirmTime'>>;

export const MODES = [
  { value: '2', label: 'Preparing', color: 'success' },
  { value: '3', label: 'Ready', color: 'primary' },
  { value: '0', label: 'Done', color: 'dark' },
] as const;

const PREPARING_MINUTES = ['10', '15', '20', '25', '30', '35', '40', '50'];

/** For `messages.choose`; null is "off". */
export function modeQuestion(current?: DeviceSettings['autoorderconfirm']) {
  const modes = [...MODES, { label: 'NO AUTO CONFIRM', value: null }];
  return {
    header: 'Auto Order Confirm',
    subHeader: 'New orders will automatically be changed as you set.',
    message: 'Save on this device',
    options: modes.map(({ label, value }) => ({ label, value, checked: value === (current ? String(current) : null) })),
    ok: 'Done',
  };
}

/** For `messages.choose`; null is "as soon as possible". */
export function preparingTimeQuestion(minutes: string[], current: string | null = null) {
  const times = [
    { label: 'ASAP', value: null },
    ...minutes.map(value => ({ label: `${value} mins`, value })),
    { label: '1 hour', value: '60' },
  ];
  return {
    header: 'Preparing TIme',
    subHeader: 'Preparing will take about...',
    message: 'Set Preparing time',
    options: times.map(time => ({ ...time, checked: time.value === current })),
    ok: 'Done',
  };
}

export async function askToSwitchOff(messages: Messages): Promise<ModeChange | undefined> {
  const sure = await messages.confirm({
    header: 'Unsubscribe Autoconfirm',
    message: 'Do you want to turn off autoconfirm for this device?',
  });
  return sure ? { autoorderconfirm: null, autoorderconfirmTime: null } : undefined;
}

export async function askForMode(messages: Messages): Promise<ModeChange | undefined> {
  const autoorderconfirm = await messages.choose(modeQuestion());
  if (!autoorderconfirm) return undefined;
  if (autoorderconfirm !== '2') return { autoorderconfirm };

  const autoorderconfirmTime = await messages.choose(preparingTimeQuestion(PREPARING_MINUTES));
  return autoorderconfirmTime === undefined ? undefined : { autoorderconfirm, autoorderconfirmTime };
}
