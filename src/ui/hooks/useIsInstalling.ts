import { useSyncExternalStore } from 'react';
import { phone } from '../../phone/index.ts';

const subscribe = (onChange: () => void) => phone.installation?.onChange(onChange).remove ?? (() => {});

/** Whether the app, once closed, could not open again without a network. Say so where somebody relies on it. */
export const useIsInstalling = () => useSyncExternalStore(subscribe, () => phone.installation?.isInstalling() ?? false);
