interface CountryFlagProps {
  /** ISO 3166-1 alpha-2, in capitals or not. */
  code: string;
  /** In px at the normal text size. */
  size?: number;
}

const REGIONAL_A = 0x1f1e6;

/** The flag as the phone draws it. It is decoration: the country's or language's name stands beside it. */
export function CountryFlag({ code, size = 18 }: CountryFlagProps) {
  const letters = [...code.toUpperCase()].map((letter) => REGIONAL_A + letter.charCodeAt(0) - 65);
  return (
    <span style={{ fontSize: `${size / 16}rem`, lineHeight: 1 }} aria-hidden="true">
      {String.fromCodePoint(...letters)}
    </span>
  );
}
