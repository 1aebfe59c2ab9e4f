import './core/i18n/loadLanguageRules.ts';
import './ui/theme.css';
import { startApp } from './app/shell/startApp.tsx';
import { takeUpConfig } from './core/config/config.ts';
import { startPhone } from './phone/index.ts';

document.documentElement.dataset.started = ''; // all first code is there: `public/restart.js` is not needed
void startPhone(takeUpConfig);
void startApp(document.getElementById('root') as HTMLElement);
