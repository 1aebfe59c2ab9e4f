import { request } from '../../core/clients/request.ts';
import { rankCountries, WORLD_HEALTH_SAMPLE, type WorldCountryStats } from './worldRules.ts';

export interface WorldTable {
  ranked: WorldCountryStats[];
  /** The server lists the user's own country first. */
  homeCode: string;
  /** Why the table is the built-in sample, as a text key. */
  sampleReason?: string;
}

const sample = (sampleReason: string) => ({ ranked: rankCountries(WORLD_HEALTH_SAMPLE), homeCode: 'TR', sampleReason });

/** The averages of the last 30 days, or the sample. Never rejects. */
export async function loadStats(): Promise<WorldTable> {
  try {
    const { data } = await request<{ ulkeler?: WorldCountryStats[] }>('/dunya_saglik_tablosu.php?days=30');
    const rows = Array.isArray(data?.ulkeler) ? data.ulkeler : [];
    return rows[0] ? { ranked: rankCountries(rows), homeCode: rows[0].country_code } : sample('world.liveUnavailable');
  } catch (error) {
    console.warn('[World] table not fetched:', error);
    return sample('world.connectionFallback');
  }
}
