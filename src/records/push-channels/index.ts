/** Android plays the sound of a push's channel, whatever the push itself names. The app makes these; a sender picks one. */
export const CHANNEL_SOUNDS = { default: 'default', nosound: '', basicch: 'rush', subch: 'sub', client_call: 'client_call' };

export const channelOf = (sound: string) => Object.entries(CHANNEL_SOUNDS).find(([, its]) => its === sound)?.[0] ?? 'default';
