import { defineConfig } from 'playwright/test';
import journeys from '../playwright.config.ts';

export default defineConfig({ ...journeys, testMatch: '*.pictures.ts', outputDir: '../../test-results/pictures' });
