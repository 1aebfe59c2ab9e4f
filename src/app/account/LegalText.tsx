import { LEGAL_DOCUMENTS, type LegalDocument, openExternalUrl } from '../../core/config/legalDocuments.ts';

/** A sentence with a link in place of each placeholder that names a legal document, wherever the language puts it. */
export const LegalText = ({ text }: { text: string }) =>
  text.split(/\{\{(\w+)\}\}/).map((part) => {
    const document = LEGAL_DOCUMENTS.find(({ key }) => key === part);
    return document ? <LegalLink key={part} document={document} /> : part;
  });

function LegalLink({ document: { url, title } }: { document: LegalDocument }) {
  return (
    <a
      href={url}
      target="_blank"
      rel="noreferrer"
      onClick={(event) => {
        event.preventDefault();
        void openExternalUrl(url);
      }}
    >
      {title}
    </a>
  );
}
