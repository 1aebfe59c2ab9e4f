import './ui/theme.css';
import { startPhone } from './phone/index.ts';

// The phone comes first: the app's modules read its configuration while they load.
await startPhone();
const { startApp } = await import('./app/shell/startApp.tsx');
await startApp(document.getElementById('root') as HTMLElement);
