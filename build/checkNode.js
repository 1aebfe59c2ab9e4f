// Plain JavaScript, so that an old Node can run it. Where npm has no Node package for the platform, the system's is used.
if (Number.parseInt(process.versions.node, 10) < 24) {
  console.error(
    `Velmora needs Node 24 or newer. This is Node ${process.versions.node}, and npm installed no newer one for ` +
      `${process.platform} ${process.arch}. Install it from https://nodejs.org, then run the command again.`,
  );
  process.exit(1);
}
