/** Where things are on the code site. */
export const codeSitePaths = {
  /** Its list of codes, and what takes new ones. */
  api: "/QEB/Borderlands4/codes/api.php",
  /** For people; the addresses in its list start from there. */
  codesPage: "/QEB/Borderlands4/Codes.html",
};
