export interface AvatarOption {
  id: string;
  emoji: string;
  labelKey: string;
}

export const AVATAR_OPTIONS: readonly [AvatarOption, ...AvatarOption[]] = [
  { id: 'avatar_runner', emoji: '🏃', labelKey: 'register.avatars.runner' },
  { id: 'avatar_yogi', emoji: '🧘', labelKey: 'register.avatars.yogi' },
  { id: 'avatar_cyclist', emoji: '🚴', labelKey: 'register.avatars.cyclist' },
  { id: 'avatar_swimmer', emoji: '🏊', labelKey: 'register.avatars.swimmer' },
];
